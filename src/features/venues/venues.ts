/** What the pages of all kinds of venues do alike. */
import { relaunch } from '@/platform/pages'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { firstGiven } from '@/utils/shapes'

/** Rented by the hour or by voucher, or a venue for activities (A), catering (B) or fitness (C). Each counts its own ids. */
export type VenueFamily = 'rent' | 'A' | 'B' | 'C'

interface Identified { id?: string, venueId?: string, newVenueId?: string }

export const venueIdOf = ({ id, newVenueId, venueId }: Identified) => firstGiven(id, newVenueId, venueId) ?? ''

/** The number that opens a venue from its list: without an `id`, rented ones have another one there than they are booked by. */
export const listedIdOf = (family: VenueFamily, { id, venueId, newVenueId }: Identified) =>
  (family === 'rent' && firstGiven(id, venueId)) || venueIdOf({ id, venueId, newVenueId })

const selectedKey = 'VenueRentSelectedVenue'

/** Hands a venue from its list to the page that books it. */
export const handOverVenue = (family: VenueFamily, venue: Identified) => setStorage(selectedKey, { ...venue, family })

/** The venue that was handed over, if it is the one that is meant: a link or a scanned code may lead to another. */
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

/** What a booking says about its venue, in the community for which its page was opened. */
export const describeVenue = (venue: PlacedVenue, communityId?: string) => ({
  communityId: communityId || venue.communityId || '',
  communityName: venue.communityName ?? '',
  newVenueId: venueIdOf(venue),
  newVenueName: venue.name ?? '',
  address: venue.address ?? '',
})

/** The orders tab, where the user's venues are. */
export const openMyVenues = () => relaunch('/pages/car/order', { moduleCode: 3 })
