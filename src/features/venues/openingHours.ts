import dayjs from '@/platform/dayjs'
import { toClock, toClockText, toEndMinutes, toMinutes } from '@/utils/clock'

/** Opening and closing time in minutes after midnight. `close` is above 1440 if the venue closes on the next day. */
export interface OpeningHours {
  open: number
  close: number
}

export function readOpening({ startTime, endTime }: { startTime?: unknown, endTime?: unknown }, defaultEnd: string): OpeningHours {
  const opens = toClockText(startTime, '09:00')
  return { open: toMinutes(opens), close: toEndMinutes(opens, toClockText(endTime, defaultEnd)) }
}

/** The result is -1 for a future day and 1440 for a past day. */
function minutesPassedOn(date: string) {
  const now = dayjs()
  const today = now.format('YYYY-MM-DD')
  return today === date ? now.hour() * 60 + now.minute() : today < date ? -1 : 24 * 60
}

export const hasBegun = (date: string, start: string) => toMinutes(start) < minutesPassedOn(date)

/** The server writes midnight as "00:00". */
export const toServerEndTime = (clock: string) => clock === '24:00' ? '00:00' : clock

const midnight = 24 * 60

export function firstStart({ open, close }: OpeningHours, date: string) {
  const first = Math.max(open, minutesPassedOn(date) + 1)
  return first < Math.min(close, midnight) ? toClock(first) : ''
}

export const lastStart = ({ close }: OpeningHours) => toClock(close > midnight ? midnight - 1 : close)
