import {
  addReservation, getReservationTimeSlotsStatus, kindOf, listReservations,
  type ReservationKind, type ReservationOrder, type VenueReservation,
} from './api/venue'
import { loadBookingsUntil } from './findReservation'
import { isTakenByOthers } from './hourUsage'
import { packageTakenState, takenSlots } from './offers'
import { isPast, keyOf, overlaps, readVenueOrderStatus, reservationTime, type BookedTime } from './reservations'
import { useUnpaidOrder } from './useUnpaidOrder'
import { buildReservationResultUrl, cancelBooking, dueOf, subjectOf, type useVenuePayment } from './venuePayment'

/** If the taken hours can't be loaded, the server decides when it gets the booking. */
async function isTaken(kind: 'A' | 'B', wanted: ReservationOrder, own: BookedTime) {
  const { newVenueId: venueId, reservationDate: date, detailId } = wanted
  const marks = await getReservationTimeSlotsStatus(kind, { venueId, date, ...kind === 'A' && { detailId } }).catch(() => [])
  return kind === 'A' ? isTakenByOthers(marks, wanted, own) : !overlaps(own, wanted) && packageTakenState(wanted, takenSlots(marks))
}

export const useVenueOrder = (
  kind: ReservationKind, payment: ReturnType<typeof useVenuePayment>,
) => useUnpaidOrder<ReservationOrder, VenueReservation>({
  name: `venue:${kind}`,
  async list(isMeant = () => false) {
    const isOfKind = (row: VenueReservation) => kindOf(row.reservationType) === kind
    const rows = await loadBookingsUntil(page => listReservations(page), row => isOfKind(row) && isMeant(row))
    // Cancelled and refunded bookings are left out.
    return rows.filter(row => isOfKind(row) && !['4', '6'].includes(readVenueOrderStatus(row)))
  },
  isUnpaid: row => readVenueOrderStatus(row) === '1' && dueOf(row) !== 0 && !isPast(row),
  isBooked: row => ['2', '3'].includes(readVenueOrderStatus(row)),
  identifyBy: ['newVenueId', 'newVenueName', 'detailId', 'reservationDate', 'packageId', 'userCouponId',
    ...kind === 'C' ? ['reservationEndDate' as const] : ['startTime' as const, 'endTime' as const]],
  filledByApp: ['amount', 'realMoney'],
  numberOf: row => keyOf(row).orderId,
  subjectOf: orderId => subjectOf({ orderId, reservationType: kind }),
  add: order => addReservation(kind, order),
  isShared: () => kind === 'C',
  isTaken: (wanted, own) => isTaken(kind as 'A' | 'B', wanted, own),
  cancel: row => cancelBooking(keyOf(row), '修改预约信息，重新预约'),
  toPaidResult: row => ({ orderId: keyOf(row).orderId, amount: dueOf(row), paidAt: row.payTime, extra: { reservationType: kind } }),
  formatTime: reservationTime,
  pageOf: row => buildReservationResultUrl(keyOf(row)),
}, payment)
