import dayjs from '@/platform/dayjs'
import { toClock, toClockText, toMinutes } from '@/utils/clock'

/** When a venue can be used, in minutes of the day. */
export interface OpeningHours {
  open: number
  close: number
}

export const readOpening = ({ startTime, endTime }: { startTime?: unknown, endTime?: unknown }, closing: string): OpeningHours => ({
  open: toMinutes(toClockText(startTime, '09:00')),
  // Midnight at the end of a day is written as at its beginning.
  close: toMinutes(toClockText(endTime, closing)) || 24 * 60,
})

/** The minute that runs, on this day. Another one is still to come, or over since midnight. */
function nowOn(date: string) {
  const now = dayjs()
  const today = now.format('YYYY-MM-DD')
  return today === date ? now.hour() * 60 + now.minute() : today < date ? -1 : 24 * 60
}

export const hasBegun = (date: string, start: string) => toMinutes(start) < nowOn(date)

/** From when on a day can still be booked; nothing once it is over. */
export function firstStart({ open, close }: OpeningHours, date: string) {
  const first = Math.max(open, nowOn(date) + 1)
  return first < close ? toClock(first) : ''
}
