import type { UserCoupon } from '@/api/coupon'

/** Rounds up to whole cents. Digits beyond the sixth decimal are only rounding errors of the computer. */
const roundUp = (cents: number) => cents > 0 ? Math.ceil(Number(cents.toFixed(6))) : 0

/** The price with a coupon, in yuan. */
export function payAmount(price: unknown, coupon?: Pick<UserCoupon, 'couponType' | 'faceValue' | 'discountRate'>) {
  const cents = roundUp(Number(price) * 100)
  const kind = coupon?.couponType?.toLowerCase()
  if (kind === 'amount') return roundUp(cents - (Number(coupon!.faceValue) || 0) * 100) / 100
  const rate = Number(coupon?.discountRate)
  return kind === 'discount' && rate > 0 ? roundUp(cents * rate / 10) / 100 : cents / 100
}
