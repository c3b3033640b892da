/** What the pages of all venues share. */
import { relaunch } from '@/platform/pages'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { firstGiven } from '@/utils/shapes'

/** "rent" is a venue by the hour or by voucher, A is for activities, B for catering, C for fitness. Each family counts its own ids. */
export type VenueFamily = 'rent' | 'A' | 'B' | 'C'

interface Identified { id?: string, venueId?: string, newVenueId?: string }

export const venueIdOf = ({ id, newVenueId, venueId }: Identified) => firstGiven(id, newVenueId, venueId) ?? ''

/** The id by which a list opens a venue. A rented venue without an `id` is opened by `venueId`, but booked by `newVenueId`. */
export const listedIdOf = (family: VenueFamily, { id, venueId, newVenueId }: Identified) =>
  (family === 'rent' && firstGiven(id, venueId)) || venueIdOf({ id, venueId, newVenueId })

const selectedKey = 'VenueRentSelectedVenue'

/** Hands a venue from its list to the page that books it. */
export const handOverVenue = (family: VenueFamily, venue: Identified) => setStorage(selectedKey, { ...venue, family })

/** Takes the venue that a list has handed over, if the page is about that one. A link or a code may lead to another. */
export function takeVenue<Venue extends Identified>(family: VenueFamily, venueId?: string) {
  const venue = getStorage<Venue & { family: VenueFamily }>(selectedKey)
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
}

/** The fields of a booking that describe its venue. */
export const describeVenue = (venue: PlacedVenue, communityId?: string) => ({
  communityId: communityId || venue.communityId || '',
  communityName: venue.communityName ?? '',
  newVenueId: venueIdOf(venue),
  newVenueName: venue.name ?? '',
  address: venue.address ?? '',
})

/** The orders tab, where the user's venues are. */
export const openMyVenues = () => relaunch('/pages/car/order', { moduleCode: 3 })
