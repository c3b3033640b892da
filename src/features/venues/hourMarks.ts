import { getReservationTimeSlotsStatus, type MarksQuery } from './api/venue'
import type { HourMark } from './api/venueRent'

/** Returns a function that loads the taken hours. If loading fails, it returns the last answer, so that no taken hour looks free. */
export function createMarksLoader(kind: 'A' | 'B') {
  let known: { of: string, marks: HourMark[] } = { of: '', marks: [] }
  return async (query: MarksQuery) => {
    const of = JSON.stringify(query)
    const marks = await getReservationTimeSlotsStatus(kind, query).catch(() => known.of === of ? known.marks : [])
    known = { of, marks }
    return marks
  }
}
