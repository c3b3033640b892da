import type { AvailableCoupon } from '@/api/coupon'
import { serviceOrders } from '@/features/serviceOrders/serviceOrders'
import { userKey } from '@/store/userKey'

/** The coupons that were used for orders since the app started. The key consists of the user and the coupon's id. */
const taken = new Map<string, { coupon: AvailableCoupon, orderId: string }>()

export const rememberCouponUse = (coupon: AvailableCoupon, orderId: string) => taken.set(userKey(coupon.id), { coupon, orderId })

/** Lists the user's coupons that unpaid orders have reserved. The server leaves them out of its list, so the app adds them. */
export const listReservedCoupons = () => [...taken].flatMap(([key, { coupon, orderId }]): AvailableCoupon[] =>
  key === userKey(coupon.id) && !serviceOrders.isKnownPaid(orderId)
    ? [{ ...coupon, usable: false, couponStatusLabel: undefined, unusableReason: '已用于待支付的订单，取消该订单后可再选' }]
    : [])
