import type { UserCoupon } from '@/api/coupon'

/** Removes tiny calculation errors first, because they would add a cent to the price. */
const roundUp = (cents: number) => cents > 0 ? Math.ceil(Number(cents.toFixed(6))) : 0

/** Returns the price in yuan after the coupon's discount. */
export function payAmount(price: unknown, coupon?: Pick<UserCoupon, 'couponType' | 'faceValue' | 'discountRate'>) {
  const cents = roundUp(Number(price) * 100)
  const kind = coupon?.couponType?.toLowerCase()
  if (kind === 'amount') return roundUp(cents - (Number(coupon!.faceValue) || 0) * 100) / 100
  // The rate is in tenths: with 8.5 the user pays 85 % of the price.
  const rate = Number(coupon?.discountRate)
  return kind === 'discount' && rate > 0 ? roundUp(cents * rate / 10) / 100 : cents / 100
}
