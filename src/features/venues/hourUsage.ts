import { toClock, toEndMinutes, toMinutes } from '@/utils/clock'
import type { HourMark } from './api/venueRent'
import { firstStart, type OpeningHours } from './openingHours'
import { clockOf, overlaps, type BookedTime } from './reservations'

export function buildHourUsageBar(marks?: HourMark[] | null) {
  const hours = (marks ?? []).map(({ hour }) => Number(hour) || 0)
  // A 0 at the end of the list means midnight.
  if (hours.at(-1) === 0) hours[hours.length - 1] = 24
  return {
    hours,
    labels: hours.map(hour => String(hour).padStart(2, '0')),
    segments: (marks ?? []).map(({ used }) => used === '1' ? 'used' as const : 'free' as const),
  }
}

export function takenHours(marks?: HourMark[] | null) {
  const { hours, segments } = buildHourUsageBar(marks)
  return hours.filter((_, index) => segments[index] === 'used')
}

/** Shows the hours that the user's `own` unpaid booking holds at this time as free, because a new booking takes its place. */
export function marksOfOthers(marks: HourMark[], time: BookedTime, own?: BookedTime) {
  const [start, end] = own && overlaps(own, time) ? [clockOf(own.startTime), clockOf(own.endTime)] : []
  const isHeld = ({ hour }: HourMark) => Boolean(start && end) && overlapsTaken([Number(hour)], start!, end!)
  return marks.map(mark => isHeld(mark) ? { ...mark, used: '0' } : mark)
}

export const isTakenByOthers = (marks: HourMark[], wanted: BookedTime, own?: BookedTime) =>
  overlapsTaken(takenHours(marksOfOthers(marks, wanted, own)), wanted.startTime ?? '', wanted.endTime ?? '')

export const overlapsTaken = (taken: number[], start: string, end: string) =>
  taken.some(hour => toMinutes(start) < (hour + 1) * 60 && toEndMinutes(start, end) > hour * 60)

/** Returns the first start at which the whole booking fits, or the earliest start if it fits nowhere. */
export function findFreeStart(opening: OpeningHours, date: string, hours: number, taken: number[]) {
  const earliest = firstStart(opening, date)
  const fits = (start: string) => earliest && start >= earliest && start < '24:00' && toMinutes(start) + hours * 60 <= opening.close
    && !overlapsTaken(taken, start, toClock(toMinutes(start) + hours * 60))
  return [earliest, ...taken.map(hour => toClock((hour + 1) * 60))].find(fits) ?? earliest
}
