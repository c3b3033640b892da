import { toEndMinutes, toMinutes } from '@/utils/clock'
import type { HourMark } from './api/venueRent'

/** Turns the marks into what the picture of a day shows: a label and a state for each hour. */
export function buildHourUsageBar(marks?: HourMark[] | null) {
  const hours = (marks ?? []).map(({ hour }) => Number(hour) || 0)
  // A day that ends with 0 ends at midnight.
  if (hours.at(-1) === 0) hours[hours.length - 1] = 24
  return {
    hours,
    labels: hours.map(hour => String(hour).padStart(2, '0')),
    segments: (marks ?? []).map(({ used }) => used === '1' ? 'used' as const : 'free' as const),
  }
}

/** Frees the hours that the user's own unpaid booking holds. */
export const withoutOwn = (marks: HourMark[], own?: { startTime?: string, endTime?: string }) => own?.startTime && own.endTime
  ? marks.map(mark => overlapsTaken([Number(mark.hour)], own.startTime!, own.endTime!) ? { ...mark, used: '0' } : mark)
  : marks

/** Returns the hours that are taken, wholly or in part. */
export function takenHours(marks?: HourMark[] | null) {
  const { hours, segments } = buildHourUsageBar(marks)
  return hours.filter((_, index) => segments[index] === 'used')
}

/** Returns whether the time from `start` to `end`, both "HH:mm", touches one of the taken hours. */
export const overlapsTaken = (taken: number[], start: string, end: string) =>
  taken.some(hour => toMinutes(start) < (hour + 1) * 60 && toEndMinutes(start, end) > hour * 60)
