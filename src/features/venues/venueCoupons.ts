import { couponScopes, couponStates, getMyCouponList, type UserCoupon } from '@/api/coupon'
import { store } from '@/store'

export const listVenueCoupons = async (pageSize: number) => (await getMyCouponList({
  userId: store.userInfo.userId, couponStatus: couponStates.unused, pageNum: 1, useScope: couponScopes.venues, pageSize,
})).rows

/** While the price is unknown, all coupons count as usable. So does a coupon whose `minAmount` is a text without a number. */
export const isPriceTooLow = (price: number | undefined, { minAmount }: Pick<UserCoupon, 'minAmount'>) =>
  price !== undefined && price < Number(minAmount ?? 0)
