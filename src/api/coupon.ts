import { requestData } from './request'

/** How many coupons the user can use now. */
export const getMyCouponAvailableCount = () => requestData<number | undefined>({ url: '/app/coupon/my/availableCount' })

/** A coupon of the user's, judged for one order. Amounts are yuan. */
export interface AvailableCoupon {
  id: string | number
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
  expireTime?: string
}
