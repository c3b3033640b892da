/*
 * Fills the gaps between ticked slots, and returns undefined if the run holds a taken one.
 */
import type { VenueTimeSlot } from './api/communityVenue'

export function selectContiguousSlots(slots: VenueTimeSlot[], ticked: string[]) {
  const ordered = [...slots].sort((a, b) => a.startTime < b.startTime ? -1 : 1)
  const isTicked = ({ startTime }: VenueTimeSlot) => ticked.includes(startTime)
  // With nothing ticked, both indexes are -1, so this is slice(0, 0) and the result is [].
  const run = ordered.slice(Math.max(0, ordered.findIndex(isTicked)), ordered.findLastIndex(isTicked) + 1)
  return run.every(({ available }) => available) ? run.map(({ startTime }) => startTime) : undefined
}
