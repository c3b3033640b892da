import dayjs from '@/platform/dayjs'
import { toClock, toClockText, toEndMinutes, toMinutes } from '@/utils/clock'

/** Opening and closing time in minutes after midnight. `close` is above 1440 if the venue closes on the next day. */
export interface OpeningHours {
  open: number
  close: number
}

export function readOpening({ startTime, endTime }: { startTime?: unknown, endTime?: unknown }, closing: string): OpeningHours {
  const opens = toClockText(startTime, '09:00')
  return { open: toMinutes(opens), close: toEndMinutes(opens, toClockText(endTime, closing)) }
}

/** Returns the current minute of this date. It is -1 for a future date and 1440 for a past date. */
function nowOn(date: string) {
  const now = dayjs()
  const today = now.format('YYYY-MM-DD')
  return today === date ? now.hour() * 60 + now.minute() : today < date ? -1 : 24 * 60
}

export const hasBegun = (date: string, start: string) => toMinutes(start) < nowOn(date)

/** Converts an end time for the server, which writes midnight as "00:00". */
export const toSentEnd = (clock: string) => clock === '24:00' ? '00:00' : clock

/** Midnight at the end of the day, in minutes. */
const midnight = 24 * 60

/** Returns the first minute of a day that can still be booked, or nothing if it is too late. */
export function firstStart({ open, close }: OpeningHours, date: string) {
  const first = Math.max(open, nowOn(date) + 1)
  return first < Math.min(close, midnight) ? toClock(first) : ''
}
export const lastStart = ({ close }: OpeningHours) => toClock(close > midnight ? midnight - 1 : close)
