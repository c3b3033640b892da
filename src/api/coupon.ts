import { requestData, requestPage, type PageRequest } from './request'

/** The value of a coupon, and the orders for which it is valid. */
export interface CouponValue {
  couponName: string
  /** "amount" takes a fixed sum off the price, "discount" a percentage. */
  couponType: string
  faceValue?: number
  /** The part of the price that is still paid, in tenths: with 8.5 the user pays 85 %. */
  discountRate?: number
  /** The coupon is only valid for orders of at least this amount. 0 means any amount. */
  minAmount?: number
  /** A value of the dictionary `coupon_use_scope`. */
  useScope: string
}

/** A coupon of the user. */
export interface UserCoupon extends CouponValue {
  id: string
  /** "0" unused, "1" used, "2" expired. */
  couponStatus: string
  /** A value of the dictionary `coupon_source_type`. */
  sourceType: string
  /** A date, with or without its time, or a timestamp. */
  expireTime?: string | number
}

/** Lists the user's coupons. Without `couponStatus`, it lists all of them. */
export const getMyCouponList = (params: PageRequest & { userId?: string, couponStatus?: string, useScope?: string }) =>
  requestPage<UserCoupon>({ url: '/app/coupon/my/list', params })

/** Returns the number of coupons that the user can use now. */
export const getMyCouponAvailableCount = (params?: { userId?: string }) =>
  requestData<number>({ url: '/app/coupon/my/availableCount', params })

/** A coupon of the user, and whether it can be used for a certain order. Amounts are in yuan. */
export interface AvailableCoupon {
  id: string
  couponName?: string
  /** False if the coupon can't be used for this order. */
  usable?: boolean
  unusableReason?: string
  couponStatusLabel?: string
  /** The coupon is only valid for orders of at least this amount. */
  minAmount?: number
  useScopeLabel?: string
  couponTypeLabel?: string
  faceValue?: number
  /** Both 0.9 and 9 mean that the user pays 90 %. */
  discountRate?: number
  /** The discount on this order, in yuan. */
  discountAmount?: number
  expireTime?: string | number
}
