import { requestData, requestPage, type PageRequest } from './request'

/** What a coupon is worth, and where. */
export interface CouponValue {
  couponName: string
  /** "amount": a sum off; "discount": a rate. */
  couponType: string
  faceValue?: number
  /** Tenths of the price: 8.5 means that 85 % are paid. */
  discountRate?: number
  /** From this amount on; 0 is no threshold. */
  minAmount?: number
  /** A value of the dictionary `coupon_use_scope`. */
  useScope: string
}

/** A coupon that the user holds. */
export interface UserCoupon extends CouponValue {
  id: string
  /** "0" unused, "1" used, "2" expired. */
  couponStatus: string
  /** A value of the dictionary `coupon_source_type`. */
  sourceType: string
  /** A date, with or without its time, or a timestamp. */
  expireTime?: string | number
}

/** Without a status, coupons of every kind. */
export const getMyCouponList = (params: PageRequest & { userId?: string, couponStatus?: string, useScope?: string }) =>
  requestPage<UserCoupon>({ url: '/app/coupon/my/list', params })

/** How many coupons the user can use now. */
export const getMyCouponAvailableCount = (params?: { userId?: string }) =>
  requestData<number>({ url: '/app/coupon/my/availableCount', params })

/** A coupon of the user's, judged for one order. Amounts are yuan. */
export interface AvailableCoupon {
  id: string
  couponName?: string
  /** False: not for this order. */
  usable?: boolean
  unusableReason?: string
  couponStatusLabel?: string
  /** From this amount on. */
  minAmount?: number
  useScopeLabel?: string
  couponTypeLabel?: string
  faceValue?: number
  /** 0.9 or 9: ten per cent off. */
  discountRate?: number
  /** What the service takes off this order. */
  discountAmount?: number
  expireTime?: string | number
}
