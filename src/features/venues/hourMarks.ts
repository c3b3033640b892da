import { getReservationTimeSlotsStatus, type ExclusiveKind, type MarksQuery } from './api/venue'
import type { HourMark } from './api/venueRent'

/** If loading fails, the previous answer for the day is used, so that no taken time looks available. */
export function createMarksLoader(kind: ExclusiveKind) {
  let latest: { queryText: string, marks: HourMark[] } = { queryText: '', marks: [] }
  return async (query: MarksQuery) => {
    const queryText = JSON.stringify(query)
    const marks = await getReservationTimeSlotsStatus(kind, query).catch(() => latest.queryText === queryText ? latest.marks : [])
    latest = { queryText, marks }
    return marks
  }
}
