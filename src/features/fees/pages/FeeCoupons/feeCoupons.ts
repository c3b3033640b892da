/*
 * Brings coupon records with varying field names into one shape and decides which of them can be
 * used for a bill. A server answer goes through `listCoupons`, each entry through
 * `normalizeFeeCoupon` together with the amount to deduct from, and the results through
 * `sortFeeCoupons`, which also proposes a selection. The server's `matched` decides on its own if
 * it is there; only without it do status and expiry count.
 */
import { couponStates } from '@/api/coupon'
import { firstField } from '@/features/fees/firstField'
import dayjs from '@/platform/dayjs'
import { now } from '@/platform/now'
import { sumMoney } from '@/utils/money'

export interface PropertyFeeCoupon {
  id: string
  couponName: string
  couponType: 'amount' | 'discount'
  /** One of `couponStates`. */
  couponStatus: string
  expireTime: string
  minAmount: number
  faceValue: number
  /** 10 means no discount, 8 means 20 % off. */
  discountRate: number
  /** Some servers don't send this field. */
  matched?: boolean
  estimatedDiscountAmount: number
  unavailableReason?: string
}

type Fields = Record<string, unknown>

/** The place of the list depends on the version of the server. */
export function listCoupons({ data, ...answer }: { data?: unknown, rows?: unknown, list?: unknown }): Fields[] {
  if (Array.isArray(data)) return data
  const { coupons, list, rows } = (data ?? {}) as Fields
  // The first truthy place wins. An empty array is truthy, so it ends the search, and a truthy
  // value that isn't an array gives an empty list.
  const found = [coupons, list, rows, answer.rows, answer.list].find(Boolean)
  return Array.isArray(found) ? found : []
}

function typeOf(entry: Fields): PropertyFeeCoupon['couponType'] {
  const type = String(firstField(entry, 'couponType', 'coupon_type', 'discountType', 'discount_type') ?? '').toLowerCase()
  if (['amount', '1', 'cash', 'fixed'].includes(type)) return 'amount'
  if (['discount', '2', 'rate'].includes(type)) return 'discount'
  // Without a known type, an entry that has a rate counts as a discount.
  return firstField(entry, 'discountRate', 'discount_rate') !== undefined ? 'discount' : 'amount'
}

/** `base` is the amount from which the coupon is deducted. */
export function normalizeFeeCoupon(entry: Fields, base: number): PropertyFeeCoupon {
  const couponType = typeOf(entry)
  const rate = Number(firstField(entry, 'discountRate', 'discount_rate') ?? 10)
  // A rate that isn't a number becomes 10, so it deducts nothing. The limits keep the deduction
  // between 0 and the whole base.
  const discountRate = Number.isFinite(rate) ? Math.min(10, Math.max(0, rate)) : 10
  const faceValue = sumMoney([firstField(entry, 'discountAmount', 'faceValue', 'face_value', 'amount')])
  // The raw fields come first, so that the normalized ones replace those of the same name. With a
  // base of 570, a rate of 8 deducts 114, and a face value of 600 deducts only 570.
  return {
    ...entry,
    couponType,
    id: String(firstField(entry, 'id', 'couponId', 'coupon_id') ?? ''),
    couponName: String(firstField(entry, 'couponName', 'coupon_name', 'name') ?? '优惠券'),
    couponStatus: String(firstField(entry, 'couponStatus', 'coupon_status', 'status') ?? couponStates.unused),
    expireTime: String(firstField(entry, 'expireTime', 'expire_time', 'validEndTime') ?? ''),
    minAmount: sumMoney([firstField(entry, 'minAmount', 'min_amount')]),
    faceValue,
    discountRate,
    estimatedDiscountAmount: Math.min(base, couponType === 'amount' ? faceValue : sumMoney([base * (1 - discountRate / 10)])),
  }
}

/** A coupon without a time is valid until the end of the day. */
const endOf = (expireTime: string) =>
  dayjs(`${expireTime}${/\d:\d/.test(expireTime) ? '' : ' 23:59:59'}`).valueOf()
export const isExpired = ({ expireTime }: PropertyFeeCoupon) => Boolean(expireTime) && endOf(expireTime) < now()

function reasonAgainst(coupon: PropertyFeeCoupon) {
  if (coupon.matched === false) return '该优惠券不适用当前账单'
  if (coupon.matched) return ''
  if (coupon.couponStatus !== couponStates.unused) return '当前状态不可用'
  return isExpired(coupon) ? '优惠券已过期' : ''
}

/**
 * Among equal discounts, coupons without an expiry time come last; between two of them the
 * difference is 0, so the id decides.
 */
const never = Number.MAX_SAFE_INTEGER
const expiryOf = ({ expireTime }: PropertyFeeCoupon) => expireTime ? endOf(expireTime) : never

export function sortFeeCoupons(coupons: PropertyFeeCoupon[], preferredId: string) {
  const judged = coupons.map(coupon => ({ ...coupon, unavailableReason: reasonAgainst(coupon) }))
  const usable = judged.filter(({ unavailableReason }) => !unavailableReason).sort((a, b) =>
    b.estimatedDiscountAmount - a.estimatedDiscountAmount || expiryOf(a) - expiryOf(b) || a.id.localeCompare(b.id))
  // The preferred coupon is kept only if it is usable. Otherwise the best one is selected, or ''
  // if there is none.
  const selected = usable.find(({ id }) => id === preferredId) ?? usable[0]
  return { usable, unusable: judged.filter(({ unavailableReason }) => unavailableReason), selectedId: selected?.id ?? '' }
}
