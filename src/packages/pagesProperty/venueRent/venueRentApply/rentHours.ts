import dayjs from 'dayjs'
import type { RentVenue } from '@/api/venueRent'
import { toClock, toClockText, toMinutes } from '@/utils/clock'

/** When a venue can be used, in minutes of the day. A voucher counts for the whole day. */
export interface Opening {
  byVoucher: boolean
  open: number
  close: number
}

export function openingOf({ bookingType, type, startTime, endTime }: RentVenue): Opening {
  if (String(bookingType) === '1' || String(type).includes('vouchers')) return { byVoucher: true, open: 0, close: 24 * 60 }
  // Midnight at the end of a day is written as at its beginning.
  return { byVoucher: false, open: toMinutes(toClockText(startTime, '09:00')), close: toMinutes(toClockText(endTime, '18:00')) || 24 * 60 }
}

/** The minute that runs, on this day; one that never comes on any other. */
function nowOn(date: string) {
  const now = dayjs()
  return now.format('YYYY-MM-DD') === date ? now.hour() * 60 + now.minute() : -1
}

export const hasBegun = (date: string, start: string) => toMinutes(start) < nowOn(date)

/** From when on a day can still be booked; nothing once it is over. */
export function firstStart({ byVoucher, open, close }: Opening, date: string) {
  const first = byVoucher ? open : Math.max(open, nowOn(date) + 1)
  return first < close ? toClock(first) : ''
}

export const isBookable = (opening: Opening, date: string, start: string) =>
  start !== '' && toMinutes(start) >= opening.open && toMinutes(start) < opening.close && !hasBegun(date, start)

/** So many hours later, or the end of the day when that comes first. */
export function endOf({ byVoucher, close }: Opening, start: string, hours: number) {
  if (byVoucher) return '23:59'
  return start && toClock(Math.min(close, toMinutes(start) + hours * 60))
}
