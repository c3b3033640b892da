import dayjs from '@/platform/dayjs'
import { toClock, toClockText, toEndMinutes, toMinutes } from '@/utils/clock'

/** When a venue can be used, in minutes of the day on which it opens: some close after its midnight. */
export interface OpeningHours {
  open: number
  close: number
}

export function readOpening({ startTime, endTime }: { startTime?: unknown, endTime?: unknown }, closing: string): OpeningHours {
  const opens = toClockText(startTime, '09:00')
  return { open: toMinutes(opens), close: toEndMinutes(opens, toClockText(endTime, closing)) }
}

/** The minute that runs, on this day. Another one is still to come, or over since midnight. */
function nowOn(date: string) {
  const now = dayjs()
  const today = now.format('YYYY-MM-DD')
  return today === date ? now.hour() * 60 + now.minute() : today < date ? -1 : 24 * 60
}

export const hasBegun = (date: string, start: string) => toMinutes(start) < nowOn(date)

/** An end as it is sent: midnight, like what comes after it, is a time of the next day. */
export const toSentEnd = (clock: string) => clock === '24:00' ? '00:00' : clock

/** A time that begins after midnight is one of the next day. */
const midnight = 24 * 60

/** From when on a day can still be booked; nothing once it is over. */
export function firstStart({ open, close }: OpeningHours, date: string) {
  const first = Math.max(open, nowOn(date) + 1)
  return first < Math.min(close, midnight) ? toClock(first) : ''
}
export const lastStart = ({ close }: OpeningHours) => toClock(close > midnight ? midnight - 1 : close)
