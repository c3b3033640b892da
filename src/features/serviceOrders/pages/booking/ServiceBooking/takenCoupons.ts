/*
 * Keeps in memory which coupons went into orders, so that the list can still show them while those
 * orders are unpaid.
 */
import type { AvailableCoupon } from '@/api/coupon'
import { serviceOrders } from '@/features/serviceOrders/serviceOrders'
import { userKey } from '@/store/userKey'

const taken = new Map<string, { coupon: AvailableCoupon, orderId: string }>()

export const rememberCouponUse = (coupon: AvailableCoupon, orderId: string) => taken.set(userKey(coupon.id), { coupon, orderId })

/** The server leaves reserved coupons out of its list. */
export const listReservedCoupons = () => [...taken].flatMap(([key, { coupon, orderId }]) =>
  key === userKey(coupon.id) && !serviceOrders.isKnownPaid(orderId) ? [coupon] : [])

export const markAsReserved = (coupon: AvailableCoupon): AvailableCoupon =>
  ({ ...coupon, usable: false, couponStatusLabel: undefined, unusableReason: '已用于待支付的订单，取消该订单后可再选' })
