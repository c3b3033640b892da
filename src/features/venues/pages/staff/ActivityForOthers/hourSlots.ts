/*
 * Turns a venue's opening hours and its marks into a list of one-hour slots for a day, and works
 * out which run of slots is chosen after a tap. Positions in a run refer to that list, so a run
 * loses its meaning when the list is built anew with other slots.
 */
import type { HourMark } from '@/features/venues/api/venueRent'
import { takenHours } from '@/features/venues/hourUsage'
import { hasBegun, type OpeningHours } from '@/features/venues/openingHours'
import { toClock } from '@/utils/clock'

interface HourSlot {
  start: string
  end: string
  taken: boolean
}

export function buildHourSlots({ open, close }: OpeningHours, date: string, marks?: HourMark[]): HourSlot[] {
  const taken = takenHours(marks)
  // Hours after midnight are cut off, and so is a last part of less than an hour: 08:00 to 18:30
  // gives 10 slots, the last ending at 18:00. A close before the open gives none.
  return Array.from({ length: Math.max(0, Math.floor((Math.min(close, 24 * 60) - open) / 60)) }, (_, index) => {
    const from = open + index * 60
    return { start: toClock(from), end: toClock(from + 60), taken: taken.includes(Math.floor(from / 60)) }
  }).filter(({ start }) => !hasBegun(date, start))
}

/** The positions of the first and the last chosen hour in the list. */
export type HourRange = [first: number, last: number]

/**
 * A tap before the run, or inside a run of several hours, starts a new run at that slot. A tap
 * further on extends the run, unless a taken slot lies between; then the choice is cleared.
 */
export function tapHourSlot(slots: HourSlot[], run: HourRange | undefined, tapped: number): HourRange | undefined {
  if (!run || tapped < run[0] || (run[0] < run[1] && tapped <= run[1])) return [tapped, tapped]
  return slots.slice(run[0], tapped + 1).some(({ taken }) => taken) ? undefined : [run[0], tapped]
}
