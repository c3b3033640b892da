/*
 * Holds the users' coupons and works out what each is worth for a given order. Stored coupons
 * carry only their conditions; `judgeCoupon` adds the result for one amount and group, without
 * changing the coupon. `openCoupons` picks those a user can still spend, and the route here
 * answers with their number.
 */
import dayjs from 'dayjs'
import type { AvailableCoupon } from '../../src/api/coupon.ts'
import type { Sandbox } from '../http.ts'
import { perWorld, type World } from '../world.ts'

/**
 * The omitted fields depend on the order, so they are computed by `judgeCoupon` and not stored.
 */
export interface StoredCoupon extends Omit<AvailableCoupon, 'usable' | 'unusableReason' | 'discountAmount'> {
  id: string
  userId: string
  expireTime: string
  minAmount: number
  /** The groups of the catalogue for which it counts; without them it counts for all. */
  groupIds?: string[]
  used?: boolean
}

/**
 * A coupon counts until the last second of its day. Negative days give one that has already run
 * out, like 505.
 */
const inDays = (days: number) => dayjs().add(days, 'day').endOf('day').format('YYYY-MM-DD HH:mm:ss')

export const couponsOf = perWorld((): StoredCoupon[] => [
  { id: '501', userId: '1', couponName: '家政保洁满减券', couponTypeLabel: '满减券', useScopeLabel: '限家政保洁', faceValue: 20, minAmount: 100, groupIds: ['1'], expireTime: inDays(12) },
  { id: '502', userId: '1', couponName: '全场服务九折券', couponTypeLabel: '折扣券', useScopeLabel: '全部上门服务', discountRate: 0.9, minAmount: 50, expireTime: inDays(30) },
  { id: '503', userId: '1', couponName: '新邻居见面礼', couponTypeLabel: '立减券', useScopeLabel: '全部上门服务', faceValue: 5, minAmount: 0, expireTime: inDays(2) },
  { id: '504', userId: '1', couponName: '清凉一夏券', couponTypeLabel: '满减券', useScopeLabel: '限家电清洗', faceValue: 15, minAmount: 80, groupIds: ['2'], expireTime: inDays(45) },
  { id: '505', userId: '1', couponName: '母婴照护关怀券', couponTypeLabel: '满减券', useScopeLabel: '限母婴照护', faceValue: 100, minAmount: 1000, groupIds: ['8'], expireTime: inDays(-3) },
  { id: '506', userId: '2', couponName: '全场服务九折券', couponTypeLabel: '折扣券', useScopeLabel: '全部上门服务', discountRate: 0.9, minAmount: 50, expireTime: inDays(30) },
])

const isOpen = ({ used, expireTime }: StoredCoupon) => !used && dayjs(expireTime).isAfter(dayjs())

/** The user's coupons that have neither been used nor run out. */
export const openCoupons = (world: World, userId: string) => couponsOf(world).filter(coupon => coupon.userId === userId && isOpen(coupon))

/** Judges a coupon for an order of this amount, in a group of the catalogue. */
export function judgeCoupon({ groupIds, used, ...coupon }: StoredCoupon, amount: number, groupId: string): AvailableCoupon {
  const { faceValue = 0, discountRate = 1, minAmount } = coupon
  // The group is checked before the amount, so only one reason is given. An amount equal to
  // `minAmount` is enough; 80 against a minimum of 100 gives 还差 20.00 元可用.
  const unusableReason = groupIds && !groupIds.includes(groupId)
    ? `仅${coupon.useScopeLabel}类服务使用`
    : amount < minAmount ? `还差 ${(minAmount - amount).toFixed(2)} 元可用` : undefined
  // A face value goes before a rate. Rounding to whole cents removes the floating-point error of
  // `1 - discountRate`: 0.9 on 80 yuan gives 800 cents.
  const cents = faceValue ? faceValue * 100 : Math.round(amount * 100 * (1 - discountRate))
  // The discount can't exceed the order: a 5 yuan coupon on a 3 yuan order takes off 3.
  const discountAmount = unusableReason ? 0 : Math.min(Math.round(amount * 100), cents) / 100
  return { ...coupon, usable: !unusableReason && !used, unusableReason, discountAmount }
}

export function coupons({ world, get }: Sandbox) {
  get('/app/coupon/my/availableCount', ({ user }) => openCoupons(world, user.userId).length)
}
