/*
 * Turns a rent venue into an opening range in minutes since midnight, from which the first start,
 * the check of a start and the length of a booking follow.
 */
import { bookingTypes, getRentVenueHours, type RentVenue } from '@/features/venues/api/venueRent'
import { firstStart as firstStartOf, hasBegun, readOpening, type OpeningHours } from '@/features/venues/openingHours'
import { toClock, toMinutes } from '@/utils/clock'

/** With a voucher, the user can come at any time of the day. */
export interface Opening extends OpeningHours {
  byVoucher: boolean
}

export function openingOf({ bookingType, type, startTime, endTime }: RentVenue): Opening {
  if (bookingType === bookingTypes.byVoucher || type?.includes('vouchers')) return { byVoucher: true, open: 0, close: 24 * 60 }
  return { byVoucher: false, ...readOpening({ startTime, endTime }, '18:00') }
}

export const firstStart = (opening: Opening, date: string) => opening.byVoucher ? toClock(opening.open) : firstStartOf(opening, date)

export const isBookable = (opening: Opening, date: string, start: string) =>
  start !== '' && toMinutes(start) >= opening.open && toMinutes(start) < opening.close && !hasBegun(date, start)

export const loadHours = (venueId: string, { open, close }: Opening, date: string) =>
  getRentVenueHours({ venueId, date, startTime: toClock(open), endTime: toClock(close) })

/**
 * Closing time cuts the booking short: with closing at 18:00 (1080), a start at 17:31 (1051) and
 * one hour give 29 minutes. The result is zero or negative if the start isn't before closing.
 */
export const lengthOf = ({ close }: Opening, start: string, hours: number) => Math.min(close - toMinutes(start), hours * 60)
