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

/** The present minute of this day: -1 if the day is still to come, 1440 if it is over. */
function nowOn(date: string) {
  const now = dayjs()
  const today = now.format('YYYY-MM-DD')
  return today === date ? now.hour() * 60 + now.minute() : today < date ? -1 : 24 * 60
}

export const hasBegun = (date: string, start: string) => toMinutes(start) < nowOn(date)

/** Writes an end as the service takes it: midnight and later hours are times of the next day. */
export const toSentEnd = (clock: string) => clock === '24:00' ? '00:00' : clock

/** A time after midnight belongs to the next day. */
const midnight = 24 * 60

/** The first minute of a day that can still be booked, or nothing once the day is over. */
export function firstStart({ open, close }: OpeningHours, date: string) {
  const first = Math.max(open, nowOn(date) + 1)
  return first < Math.min(close, midnight) ? toClock(first) : ''
}
export const lastStart = ({ close }: OpeningHours) => toClock(close > midnight ? midnight - 1 : close)
