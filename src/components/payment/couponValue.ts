import type { AvailableCoupon } from '@/api/coupon'
import { toYuan } from '@/utils/money'

/** What a coupon is worth: "¥20.00" or "9折". */
export function couponValue({ faceValue, discountRate }: Pick<AvailableCoupon, 'faceValue' | 'discountRate'>) {
  if (Number(faceValue) > 0) return toYuan(faceValue)
  const rate = Number(discountRate)
  return rate > 0 ? `${Number((rate > 1 ? rate : rate * 10).toFixed(2))}折` : '优惠'
}
