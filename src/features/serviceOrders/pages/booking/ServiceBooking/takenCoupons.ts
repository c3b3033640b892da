import type { AvailableCoupon } from '@/api/coupon'
import { serviceOrders } from '@/features/serviceOrders/serviceOrders'
import { userKey } from '@/store/userKey'

/** The coupons that were used for orders since the app started. The key contains the user and the coupon's id. */
const taken = new Map<string, { coupon: AvailableCoupon, orderId: string }>()

export const rememberTaken = (coupon: AvailableCoupon, orderId: string) => taken.set(userKey(coupon.id), { coupon, orderId })

/** Lists coupons that are reserved by an unpaid order. The server leaves them out, so the app adds them, with the reason. */
export const listTaken = () => [...taken].flatMap(([key, { coupon, orderId }]): AvailableCoupon[] =>
  key === userKey(coupon.id) && !serviceOrders.isKnownPaid(orderId)
    ? [{ ...coupon, usable: false, couponStatusLabel: undefined, unusableReason: '已用于待支付的订单，取消该订单后可再选' }]
    : [])
