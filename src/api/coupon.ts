import { requestData, requestPage, type PageRequest } from './request'

export interface CouponValue {
  couponName: string
  /** "amount" takes a fixed sum off the price, "discount" a percentage. */
  couponType: string
  faceValue?: number
  /** With 8.5, the user pays 85 % of the price. */
  discountRate?: number
  minAmount?: number
  /** A value of the dictionary `coupon_use_scope`. */
  useScope: string
}

/** The values of `couponStatus`. */
export const couponStates = { unused: '0', used: '1', expired: '2' }

/** The values of `useScope` for which the app lists coupons. */
export const couponScopes = { venues: '4', carWash: '6' }

export interface UserCoupon extends CouponValue {
  id: string
  /** One of `couponStates`. */
  couponStatus: string
  /** A value of the dictionary `coupon_source_type`. */
  sourceType: string
  /** A date, with or without its time, or a timestamp. */
  expireTime?: string | number
}

export const getMyCouponList = (params: PageRequest & { userId?: string, couponStatus?: string, useScope?: string }) =>
  requestPage<UserCoupon>({ url: '/app/coupon/my/list', params })

export const getMyCouponAvailableCount = (params?: { userId?: string }) =>
  requestData<number>({ url: '/app/coupon/my/availableCount', params })

/** Amounts are in yuan. */
export interface AvailableCoupon {
  id: string
  couponName?: string
  usable?: boolean
  unusableReason?: string
  couponStatusLabel?: string
  minAmount?: number
  useScopeLabel?: string
  couponTypeLabel?: string
  faceValue?: number
  /** Both 0.9 and 9 mean that the user pays 90 %. */
  discountRate?: number
  discountAmount?: number
  expireTime?: string | number
}
