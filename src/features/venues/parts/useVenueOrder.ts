/*
 * Adapts the general handling of unpaid orders to venue reservations of one kind, by telling
 * `useUnpaidOrder` how to list, identify, add and cancel them.
 */
import { cancelTypedReservation, getMyActivityReservationPageAllList, type VenueReservation } from '@/api/venueReservation'
import { firstGiven } from '@/utils/shapes'
import { addReservation, type ReservationKind, type ReservationOrder } from '../api/venue'
import { reservationKind } from '../reservations'
import { useUnpaidOrder } from '../useUnpaidOrder'

/**
 * Cancelling uses this number too, so a row is identified and cancelled by the same one: `orderId`
 * if given, otherwise `id`.
 */
const numberOf = ({ orderId, id }: VenueReservation) => firstGiven(orderId, id) ?? ''

export const useVenueOrder = (kind: ReservationKind) => useUnpaidOrder<ReservationOrder, VenueReservation>({
  listUnpaid: async () => {
    const { rows } = await getMyActivityReservationPageAllList({ pageNum: 1, pageSize: 20, status: '1' }, { quiet: true })
    // The request names no kind, so the rows of other kinds are dropped here.
    return rows.filter(row => reservationKind(row) === kind)
  },
  choices: ['newVenueId', 'detailId', 'reservationDate', 'reservationEndDate', 'startTime', 'endTime', 'packageId', 'userCouponId'],
  numberOf,
  add: order => addReservation(kind, order),
  cancel: row => cancelTypedReservation(kind, { orderId: numberOf(row), refundReason: '重新预约' }),
})
