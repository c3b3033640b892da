import { toEndMinutes, toMinutes } from '@/utils/clock'
import type { HourMark } from './api/venueRent'

/** Prepares the hours of a day for the bar that shows them: each hour gets a label and a state. */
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

/** Marks the hours of the user's own unpaid booking as free, because a new booking replaces it. */
export function markOwnHoursFree(marks: HourMark[], { startTime, endTime }: { startTime?: string, endTime?: string } = {}) {
  if (!startTime || !endTime) return marks
  return marks.map(mark => overlapsTaken([Number(mark.hour)], startTime, endTime) ? { ...mark, used: '0' } : mark)
}

/** Returns the hours that are taken, wholly or in part. */
export function takenHours(marks?: HourMark[] | null) {
  const { hours, segments } = buildHourUsageBar(marks)
  return hours.filter((_, index) => segments[index] === 'used')
}

/** Returns whether the time from `start` to `end`, both "HH:mm", overlaps one of the taken hours. */
export const overlapsTaken = (taken: number[], start: string, end: string) =>
  taken.some(hour => toMinutes(start) < (hour + 1) * 60 && toEndMinutes(start, end) > hour * 60)
