import type { AvailableCoupon, UserCoupon } from '@/api/coupon'
import { toCents, toYuan } from '@/utils/money'

type Value = Pick<AvailableCoupon, 'faceValue' | 'discountRate'>

/**
 * Returns the part of the price that the user still pays, in tenths. The server writes 90% as 9 or as 0.9. A rate of 1 is 10%: it can't be
 * 100%, since the coupon would have no effect.
 */
function tenthsOf(discountRate: Value['discountRate']) {
  const rate = Number(discountRate)
  return rate >= 1 ? rate : rate * 10
}

/** The value of a coupon as a text: "¥20.00" or "9折". */
export function couponValue({ faceValue, discountRate }: Value) {
  if (Number(faceValue) > 0) return toYuan(faceValue)
  const tenths = tenthsOf(discountRate)
  return tenths > 0 ? `${Number(tenths.toFixed(2))}折` : '优惠'
}

/** Computes the discount of a coupon for an amount. This is for payments where the server doesn't do it. */
export function calculateDiscount(coupon: UserCoupon, amount: number): AvailableCoupon {
  const usable = !(amount < Number(coupon.minAmount ?? 0))
  const tenths = tenthsOf(coupon.discountRate)
  const off = Number(coupon.faceValue) > 0 ? toCents(coupon.faceValue) : tenths > 0 && tenths < 10 ? toCents(amount * (1 - tenths / 10)) : 0
  return {
    ...coupon, usable, unusableReason: usable ? undefined : '当前金额未达到使用门槛',
    discountAmount: usable ? Math.min(off, toCents(amount)) / 100 : 0,
  }
}
