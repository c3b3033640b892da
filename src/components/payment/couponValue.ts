/*
 * Gives a coupon a short label and works out its discount for an amount of money. In both, a
 * positive face value wins over the rate. The discount is worked out in cents and divided by 100
 * at the end.
 */
import type { AvailableCoupon } from '@/api/coupon'
import { toCents, toYuan } from '@/utils/money'

type Value = Pick<AvailableCoupon, 'faceValue' | 'discountRate'>

function tenthsOf(discountRate: Value['discountRate']) {
  const rate = Number(discountRate)
  // Rates below 1 are fractions and become tenths: 0.85 gives 8.5, while 8.5 stays as it is.
  return rate >= 1 ? rate : rate * 10
}

export function couponValue({ faceValue, discountRate }: Value) {
  if (Number(faceValue) > 0) return toYuan(faceValue)
  const tenths = tenthsOf(discountRate)
  return tenths > 0 ? `${Number(tenths.toFixed(2))}折` : '优惠'
}

function discountInCents({ faceValue, discountRate }: Value, amount: number) {
  if (Number(faceValue) > 0) return toCents(faceValue)
  const tenths = tenthsOf(discountRate)
  // With 8.5 tenths, an amount of 200 is reduced by 200 × 0.15 = 30.
  return tenths > 0 && tenths < 10 ? toCents(amount * (1 - tenths / 10)) : 0
}

/** Use this function only if the server doesn't compute the discount. */
export function calculateDiscount(coupon: AvailableCoupon, amount: number): AvailableCoupon {
  // Negated so that a minimum that isn't a number leaves the coupon usable, since comparisons with
  // NaN are false.
  const usable = !(amount < Number(coupon.minAmount ?? 0))
  return {
    ...coupon, usable, unusableReason: usable ? undefined : '当前金额未达到使用门槛',
    discountAmount: usable ? Math.min(discountInCents(coupon, amount), toCents(amount)) / 100 : 0,
  }
}
