import type { AvailableCoupon } from '@/api/coupon'
import { serviceOrders } from '@/features/serviceOrders/serviceOrders'
import { ownKey } from '@/store/ownKey'

/** The coupons of the orders that were made since the app started, by user and coupon. */
const taken = new Map<string, { coupon: AvailableCoupon, orderId: string }>()

export const rememberTaken = (coupon: AvailableCoupon, orderId: string) => taken.set(ownKey(coupon.id), { coupon, orderId })

/** The service doesn't offer a coupon that an unpaid order holds. The user still sees it, with the reason. */
export const listTaken = () => [...taken].flatMap(([key, { coupon, orderId }]): AvailableCoupon[] =>
  key === ownKey(coupon.id) && !serviceOrders.isKnownPaid(orderId)
    ? [{ ...coupon, usable: false, couponStatusLabel: undefined, unusableReason: '已用于待支付的订单，取消该订单后可再选' }]
    : [])
