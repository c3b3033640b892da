import { toEndMinutes, toMinutes } from '@/utils/clock'
import type { HourMark } from './api/venueRent'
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

/** Shows the hours of the user's unpaid booking as free, because a new booking replaces it. */
export function markOwnHoursFree(marks: HourMark[], { startTime, endTime }: { startTime?: string, endTime?: string } = {}) {
  if (!startTime || !endTime) return marks
  return marks.map(mark => overlapsTaken([Number(mark.hour)], startTime, endTime) ? { ...mark, used: '0' } : mark)
}

export function takenHours(marks?: HourMark[] | null) {
  const { hours, segments } = buildHourUsageBar(marks)
  return hours.filter((_, index) => segments[index] === 'used')
}

/** The hours of the user's `own` bookings don't count. */
export function isTakenByOthers(marks: HourMark[], wanted: BookedTime, own: BookedTime[]) {
  const left = own.filter(time => overlaps(time, wanted)).reduce(
    (marks, { startTime, endTime }) => markOwnHoursFree(marks, { startTime: clockOf(startTime), endTime: clockOf(endTime) }), marks)
  return overlapsTaken(takenHours(left), wanted.startTime ?? '', wanted.endTime ?? '')
}

export const overlapsTaken = (taken: number[], start: string, end: string) =>
  taken.some(hour => toMinutes(start) < (hour + 1) * 60 && toEndMinutes(start, end) > hour * 60)
