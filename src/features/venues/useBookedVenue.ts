/*
 * Gathers the state of a booking form for one venue: the page's query, the venue's record, the
 * coupon, the payment and the order. The order and the form share the `coupon` ref.
 */
import { shallowRef } from 'vue'
import type { UserCoupon } from '@/api/coupon'
import { createMissingError } from '@/api/failures'
import { useRecord } from '@/composables/useRecord'
import { usePageQuery } from '@/platform/pages'
import { getVenue, type ReservationKind, type Venue } from './api/venue'
import { useVenueOrder } from './useVenueOrder'
import { useVenuePayment } from './venuePayment'
import { takeVenue } from './venues'

/** Until `status` is "ready", the venue comes from a list, and may have no rooms and packages. */
export function useBookedVenue(kind: ReservationKind) {
  const query = usePageQuery<{ venueId?: string, communityId?: string, date?: string }>()
  const venueId = query.venueId ?? ''
  const preview = venueId ? takeVenue<Venue>(kind, venueId) : undefined
  const { data: venue, status, failure, load } = useRecord(async () => {
    // If the server has no such venue, the entry from the list stands in. Without either, loading
    // fails as missing.
    const answer = venueId ? await getVenue(kind, venueId) ?? preview : undefined
    if (!answer) throw createMissingError()
    return answer
  }, { preview })
  const coupon = shallowRef<UserCoupon>()
  // `order` is declared below, so this callback must not run during setup.
  const payment = useVenuePayment({ onNothingToReport: () => order.askAboutUnpaid() })
  const order = useVenueOrder(kind, payment, { things: () => [venueId, venue.value?.name], coupon })
  coupon.value = order.heldCoupon.value
  // The day of a restored order wins over the link's.
  const date = order.restored?.reservationDate ?? query.date
  return { ...query, date, venueId, kind, venue, status, failure, load, coupon, payment, ...order }
}
export type BookedVenue = ReturnType<typeof useBookedVenue>
