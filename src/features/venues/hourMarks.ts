import { getReservationTimeSlotsStatus, type MarksQuery } from './api/venue'
import type { HourMark } from './api/venueRent'

/** Asks what is taken. Without an answer that stays taken which was: free hours would invite to book them. */
export function createMarks(kind: 'A' | 'B') {
  let known: { of: string, marks: HourMark[] } = { of: '', marks: [] }
  return async (query: MarksQuery) => {
    const of = JSON.stringify(query)
    const marks = await getReservationTimeSlotsStatus(kind, query).catch(() => known.of === of ? known.marks : [])
    known = { of, marks }
    return marks
  }
}
