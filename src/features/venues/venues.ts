/*
 * Finds the id of a venue among its differently named fields and hands a chosen venue from one
 * page to the next. `handOverVenue` stores a single venue together with its family, and
 * `takeVenue` gives it out once if the family and the id match.
 */
import { relaunch } from '@/platform/pages'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { firstGiven } from '@/utils/shapes'
import type { ReservationKind } from './api/venue'

/** "rent" is rented by the hour or by voucher. */
export type VenueFamily = 'rent' | ReservationKind

interface Identified { id?: string, venueId?: string, newVenueId?: string }

export const venueIdOf = ({ id, newVenueId, venueId }: Identified) => firstGiven(id, newVenueId, venueId) ?? ''

/**
 * For "rent", `venueId` goes before `newVenueId`; for the other families it is the reverse. With
 * `venueId` "a", `newVenueId` "b" and no `id`, "rent" gives "a" and the others give "b".
 */
export const listedIdOf = (family: VenueFamily, { id, venueId, newVenueId }: Identified) =>
  (family === 'rent' && firstGiven(id, venueId)) || venueIdOf({ id, venueId, newVenueId })

const selectedKey = 'VenueRentSelectedVenue'

/** Stores the chosen venue, so that the booking page can show it before the server answers. */
export const handOverVenue = (family: VenueFamily, venue: Identified) => setStorage(selectedKey, { ...venue, family })

export function takeVenue<Venue extends Identified>(family: VenueFamily, venueId?: string) {
  const venue = getStorage<Venue & { family: VenueFamily }>(selectedKey)
  // A venue that doesn't match stays stored for the page it is meant for. Without a `venueId`, the
  // family alone decides.
  if (!venue || venue.family !== family || (venueId && listedIdOf(family, venue) !== venueId)) return undefined
  removeStorage(selectedKey)
  return venue as Venue
}

export interface PlacedVenue extends Identified {
  name?: string
  address?: string
  coverImageUrl?: string
  communityId?: string
  communityName?: string
  startTime?: unknown
  endTime?: unknown
}

export const describeVenue = (venue: PlacedVenue, communityId?: string) => ({
  communityId: communityId || venue.communityId || '',
  communityName: venue.communityName ?? '',
  newVenueId: venueIdOf(venue),
  newVenueName: venue.name ?? '',
  address: venue.address ?? '',
})

export const openMyVenues = () => relaunch('/pages/car/order', { moduleCode: 3 })
