/*
 * Builds the request with which the server prices a rent booking, and reads the price from the
 * answer. The amount inside the request is worked out here from the venue's pricing policy.
 */
import {
  defaultPayType, getRentOrderAmount, pricingPolicyTypes, type PricingPolicy, type RentPriceRequest, type RentVenue,
} from '@/features/venues/api/venueRent'
import { toServerEndTime } from '@/features/venues/openingHours'
import { payAmount } from '@/features/venues/payAmount'
import { venueIdOf } from '@/features/venues/venues'
import { toEndMinutes, toMinutes } from '@/utils/clock'
import { readPrice } from '@/utils/money'
import { openingOf } from './rentHours'

export function toPriceRequest(
  venue: RentVenue, policy: PricingPolicy | undefined, date: string, start: string, end: string,
): RentPriceRequest {
  const { byVoucher } = openingOf(venue)
  const { pricingPolicyType, unitPrice } = policy ?? {}
  const isPerHour = !byVoucher && pricingPolicyType === pricingPolicyTypes.perHour
  // From 08:00 to 10:00 makes 2 hours, so a unit price of 40 comes to 80. Vouchers and policies
  // that aren't per hour count the unit price once, however long the opening hours are.
  const hours = isPerHour ? (toEndMinutes(start, end) - toMinutes(start)) / 60 : 1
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
    endTime: toServerEndTime(end),
    amount: payAmount(Number(unitPrice) * hours),
    payType: (byVoucher && Number(pricingPolicyType)) || defaultPayType,
  }
}

export const getRentPrice = async (request: RentPriceRequest) => readPrice(await getRentOrderAmount(request))
