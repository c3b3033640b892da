import type { UserCoupon } from '@/api/coupon'
import { getRentOrderAmount, type PricingPolicy, type RentPriceRequest, type RentVenue } from '@/features/venues/api/venueRent'
import { toSentEnd } from '@/features/venues/openingHours'
import { venueIdOf } from '@/features/venues/venues'
import { toEndMinutes, toMinutes } from '@/utils/clock'
import { readPrice } from '@/utils/money'
import { openingOf } from './rentHours'

/** What is rented, with the price that the venue's own policy makes of it. */
export function toRequest(venue: RentVenue, policy: PricingPolicy | undefined, date: string, start: string, end: string): RentPriceRequest {
  const { byVoucher } = openingOf(venue)
  const { pricingPolicyType, unitPrice } = policy ?? {}
  const hours = !byVoucher && pricingPolicyType === '2' ? (toEndMinutes(start, end) - toMinutes(start)) / 60 : 1
  return {
    communityId: venue.communityId,
    communityName: venue.communityName,
    newVenueId: venueIdOf(venue),
    newVenueName: venue.name,
    venueType: venue.type,
    venueTypeName: venue.typeName ?? '',
    address: venue.address ?? '',
    remarks: venue.depict ?? '',
    reservationDate: date,
    startTime: start,
    endTime: toSentEnd(end),
    amount: payAmount(Number(unitPrice) * hours),
    payType: (byVoucher && Number(pricingPolicyType)) || 1,
  }
}

export const askRentPrice = async (request: RentPriceRequest) => readPrice(await getRentOrderAmount(request))

/** Cents, a part of one counting as a whole. Beyond the sixth place stands only what decimals leave behind. */
const roundUp = (cents: number) => cents > 0 ? Math.ceil(Number(cents.toFixed(6))) : 0

/** What is to be paid with a coupon, in yuan. */
export function payAmount(price: unknown, coupon?: Pick<UserCoupon, 'couponType' | 'faceValue' | 'discountRate'>) {
  const cents = roundUp(Number(price) * 100)
  const kind = coupon?.couponType?.toLowerCase()
  if (kind === 'amount') return roundUp(cents - (Number(coupon!.faceValue) || 0) * 100) / 100
  const rate = Number(coupon?.discountRate)
  return kind === 'discount' && rate > 0 ? roundUp(cents * rate / 10) / 100 : cents / 100
}
