/*
 * Keeps the coupons of each world, works out which are usable, and calculates what a coupon takes
 * off an order. The stored records hold only `used` and the expiry time; the status is derived
 * from these at each request, so it changes by itself as time passes. Order features can ask for
 * the usable coupons, check one against an amount, and give one back, all on the same records that
 * the list and the count read.
 */
import dayjs from 'dayjs'
import type { AvailableCoupon, CouponValue, UserCoupon } from '../../src/api/coupon.ts'
import { pageOf, type Sandbox } from '../http.ts'
import { perWorld, type World } from '../world.ts'
import { dictionariesOf } from './dictionaries.ts'

/**
 * `faceValue` marks a coupon with a fixed amount in yuan and `discountRate` one with a percentage,
 * and the builders below set one or the other. `minAmount` is the order amount in yuan from which
 * the coupon counts, with 0 for no minimum.
 */
export interface StoredCoupon extends CouponValue {
  id: string
  userId: string
  expireTime: string
  minAmount: number
  sourceType: string
  couponTypeLabel: string
  useScopeLabel: string
  /** Without this field, the coupon is valid for all groups of services. */
  groupIds?: string[]
  used?: boolean
}

/**
 * The expiry is the last second of that day, so a coupon can be used throughout its final day. A
 * negative number gives a coupon that has already expired.
 */
const inDays = (days: number) => dayjs().add(days, 'day').endOf('day').format('YYYY-MM-DD HH:mm:ss')

const amountOff = (faceValue: number, minAmount: number) =>
  ({ couponType: 'amount', couponTypeLabel: minAmount ? '满减券' : '立减券', faceValue, minAmount })
const rateOff = (discountRate: number, minAmount: number) => ({ couponType: 'discount', couponTypeLabel: '折扣券', discountRate, minAmount })
/**
 * Scope 1 covers all on-site services, but not venues or car washes. Scope 0 is the one that fits
 * every kind of order.
 */
const everywhere = { useScope: '1', useScopeLabel: '全部上门服务' }
const forVenues = { useScope: '4', useScopeLabel: '场馆预订' }
const forWashes = { useScope: '6', useScopeLabel: '自助洗车' }
/**
 * The scope stays 1, as for all on-site services; the restriction comes from `groupIds`, which
 * `checkCoupon` compares with the ordered service's group.
 */
const onlyFor = (groupId: string, useScopeLabel: string) => ({ useScope: '1', useScopeLabel, groupIds: [groupId] })

/**
 * Coupons stand from oldest to newest, which the list relies on when it reverses them. Changes to
 * `used` are made on these records themselves.
 */
export const couponsOf = perWorld((): StoredCoupon[] => [
  {
    id: '501', userId: '1', couponName: '家政保洁满减券', ...amountOff(20, 100), ...onlyFor('1', '限家政保洁'),
    sourceType: 'points', expireTime: inDays(12),
  },
  { id: '502', userId: '1', couponName: '全场服务九折券', ...rateOff(9, 50), ...everywhere, sourceType: 'activity', expireTime: inDays(30) },
  { id: '503', userId: '1', couponName: '新邻居见面礼', ...amountOff(5, 0), ...everywhere, sourceType: 'manual', expireTime: inDays(2) },
  {
    id: '504', userId: '1', couponName: '清凉一夏券', ...amountOff(15, 80), ...onlyFor('2', '限家电清洗'),
    sourceType: 'claim', expireTime: inDays(45),
  },
  {
    id: '505', userId: '1', couponName: '母婴照护关怀券', ...amountOff(100, 1000), ...onlyFor('8', '限母婴照护'),
    sourceType: 'activity', expireTime: inDays(-3),
  },
  { id: '506', userId: '2', couponName: '全场服务九折券', ...rateOff(9, 50), ...everywhere, sourceType: 'activity', expireTime: inDays(30) },
  {
    id: '507', userId: '1', couponName: '秋日大扫除券', ...amountOff(30, 150), ...onlyFor('1', '限家政保洁'),
    sourceType: 'claim', expireTime: inDays(-20), used: true,
  },
  { id: '508', userId: '1', couponName: '球友九折券', ...rateOff(9, 50), ...forVenues, sourceType: 'activity', expireTime: inDays(21) },
  { id: '509', userId: '1', couponName: '邻里空间立减券', ...amountOff(10, 30), ...forVenues, sourceType: 'points', expireTime: inDays(9) },
  { id: '510', userId: '1', couponName: '洗车立减券', ...amountOff(5, 15), ...forWashes, sourceType: 'activity', expireTime: inDays(15) },
  { id: '511', userId: '1', couponName: '洗车八折券', ...rateOff(8, 20), ...forWashes, sourceType: 'claim', expireTime: inDays(6) },
])

/**
 * `used` is tested before the expiry, so coupon 507, which is both used and expired, has status 1.
 * Otherwise 0 means still valid and 2 expired.
 */
const statusOf = ({ used, expireTime }: StoredCoupon) => used ? '1' : dayjs(expireTime).isAfter(dayjs()) ? '0' : '2'

const ofUser = (world: World, userId: string) => couponsOf(world).filter(coupon => coupon.userId === userId)

/** A `scope` limits the coupons to one kind of order (see `coupon_use_scope`). */
export const usableCoupons = (world: World, userId: string, scope?: string) => ofUser(world, userId).filter(coupon =>
  statusOf(coupon) === '0' && (!scope || ['0', scope].includes(coupon.useScope)))

/**
 * An id that matches no coupon is ignored, so an order without one can pass its empty value. The
 * comparison is strict: the number 501 doesn't find '501'. An expired coupon becomes unused again,
 * but its status is then 2, not 0.
 */
export function restoreCoupon(world: World, couponId: unknown) {
  const coupon = couponsOf(world).find(({ id }) => id === couponId)
  if (coupon) coupon.used = false
}

/** `groupId` is the ordered service's group, or empty if no service is ordered. */
export function checkCoupon({ groupIds, used, ...coupon }: StoredCoupon, amount: number, groupId: string): AvailableCoupon {
  // The group is checked before the amount, so a coupon for another service never reports a
  // missing sum. With a minimum of 100 and an amount of 80.5, the reason says that 19.50 is
  // missing. The default rate of 10 means no discount.
  const { faceValue = 0, discountRate = 10, minAmount } = coupon
  const unusableReason = groupIds && !groupIds.includes(groupId)
    ? `仅${coupon.useScopeLabel}类服务使用`
    : amount < minAmount ? `还差 ${(minAmount - amount).toFixed(2)} 元可用` : undefined
  // A discount rate of 9 means that the user pays nine tenths.
  const cents = faceValue ? faceValue * 100 : Math.round(amount * 10 * (10 - discountRate))
  // Calculated in cents to avoid fractions of a cent. At a rate of 9, an amount of 80 gives 80 ×
  // 10 × 1 = 800 cents, so 8 yuan off. The minimum caps the discount at the amount: a coupon of 5
  // on an order of 3 takes off 3.
  const discountAmount = unusableReason ? 0 : Math.min(Math.round(amount * 100), cents) / 100
  // `groupIds` and `used` were taken out of `coupon` above, so they don't reach the answer. Expiry
  // isn't tested here; `usableCoupons` does that.
  return { ...coupon, usable: !unusableReason && !used, unusableReason, discountAmount }
}

/**
 * Adds the labels for scopes and sources to the world's dictionaries, then registers the count and
 * the list. Both go by the signed-in user, not by the `userId` in the query.
 */
export function coupons({ world, get }: Sandbox) {
  Object.assign(dictionariesOf(world), {
    coupon_use_scope: { 0: '全场通用', 1: '上门服务', 2: '订餐', 3: '商城', 4: '场馆预订', 5: '物业缴费', 6: '自助洗车', 7: '现场消费' },
    coupon_source_type: { points: '积分兑换', manual: '平台赠送', activity: '活动发放', claim: '优惠券领取' },
  })

  get('/app/coupon/my/availableCount', ({ user }) => usableCoupons(world, user.userId).length)
  // Unlike the count, the list includes used and expired coupons unless `couponStatus` is given.
  // Filtering by a scope also keeps coupons of scope 0, as they fit there too.
  get('/app/coupon/my/list', ({ user, query }) => pageOf(
    ofUser(world, user.userId)
      .map((coupon): UserCoupon => ({ ...coupon, couponStatus: statusOf(coupon) }))
      .filter(({ couponStatus, useScope }) =>
        (!query.couponStatus || couponStatus === query.couponStatus) && (!query.useScope || ['0', query.useScope].includes(useScope)))
      .reverse(), // puts the newest coupon first
    query,
  ))
}
