import type { AvailableCoupon, UserCoupon } from '@/api/coupon'
import { toCents, toYuan } from '@/utils/money'

type Value = Pick<AvailableCoupon, 'faceValue' | 'discountRate'>

/**
 * Returns the part of the price that the user still pays, in tenths. The server writes 90% as 9 or as 0.9. A rate of 1 means 10%, since a
 * coupon with which the user pays 100% would have no effect.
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

function discountInCents({ faceValue, discountRate }: Value, amount: number) {
  if (Number(faceValue) > 0) return toCents(faceValue)
  const tenths = tenthsOf(discountRate)
  return tenths > 0 && tenths < 10 ? toCents(amount * (1 - tenths / 10)) : 0
}

/** Returns the coupon with its discount for this amount. Use this only for payments for which the server doesn't compute the discount. */
export function calculateDiscount(coupon: UserCoupon, amount: number): AvailableCoupon {
  const usable = !(amount < Number(coupon.minAmount ?? 0))
  return {
    ...coupon, usable, unusableReason: usable ? undefined : '当前金额未达到使用门槛',
    discountAmount: usable ? Math.min(discountInCents(coupon, amount), toCents(amount)) / 100 : 0,
  }
}
