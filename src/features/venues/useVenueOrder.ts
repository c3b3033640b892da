/*
 * Connects the bookings of one kind of venue to the shared flow of `useBookingToPay`. The
 * callbacks given to that flow list the user's bookings, sort them by state, compare a wanted
 * order with an existing row, and create, cancel or pay a booking. What depends on the kind is
 * decided here: fitness bookings are compared by days and the others by hours, and activities have
 * their own test for taken hours.
 */
import type { UserCoupon } from '@/api/coupon'
import type { OrderForm } from '@/composables/useOrderToPay'
import {
  addReservation, getReservationTimeSlotsStatus, kindOf, listReservations, venueKinds, venueStates,
  type ReservationKind, type ReservationOrder, type VenueReservation,
} from './api/venue'
import { currentStates, loadBookings } from './findReservation'
import { isTakenByOthers } from './hourUsage'
import { packageTakenState, takenSlots, type TakenSlots } from './offers'
import { isPast, keyOf, lastDayOf, overlaps, overlapInDays, readVenueOrderStatus, reservationTime } from './reservations'
import { useBookingToPay } from './useBookingToPay'
import { buildReservationResultUrl, cancelBooking, dueOf, subjectOf, type useVenuePayment } from './venuePayment'

/** The user's `own` booking marks all packages with some of its hours. Somebody else's booking also marks a package without them. */
const isTakenBesides = (own: VenueReservation, wanted: ReservationOrder, slots: TakenSlots) => [...slots].some(([label, isUsed]) => {
  // A label without "-" leaves `endTime` undefined, and the check below then skips it.
  const [startTime, endTime] = label.split('-')
  const slot = { reservationDate: wanted.reservationDate, startTime, endTime }
  // With an own booking of 09:00-10:00 and a wish for 09:00-12:00 on the same day, a used slot
  // 11:00-12:00 counts as taken. A used slot 09:00-12:00 doesn't, because the own booking alone
  // may have marked it.
  return isUsed && endTime && !overlaps(own, slot) && overlaps(slot, wanted)
})

/** If the taken hours can't be loaded, the server decides when it gets the booking. */
async function isTaken(kind: ReservationKind, wanted: ReservationOrder, own: VenueReservation) {
  if (kind === venueKinds.fitness) return false // several users can come at the same time
  const { newVenueId: venueId, reservationDate: date, detailId } = wanted
  const isActivity = kind === venueKinds.activity
  // `detailId` is sent for activities only: spreading `false` adds no field. A failed request
  // gives an empty list, so no hour is marked.
  const marks = await getReservationTimeSlotsStatus(kind, { venueId, date, ...isActivity && { detailId } }).catch(() => [])
  return isActivity ? isTakenByOthers(marks, wanted, own)
    : overlaps(own, wanted) ? isTakenBesides(own, wanted, takenSlots(marks)) : packageTakenState(wanted, takenSlots(marks))
}

function stateOf(row: VenueReservation) {
  const status = readVenueOrderStatus(row)
  if ([venueStates.paid, venueStates.inUse].includes(status)) return 'paid'
  // An unpaid booking with nothing due can't be paid, so it has ended. If the amount is unknown,
  // `dueOf` returns undefined instead of 0 and the booking stays payable.
  if (status !== venueStates.unpaid || dueOf(row) === 0) return 'ended'
  return isPast(row) ? 'late' : 'payable'
}

export const useVenueOrder = (
  kind: ReservationKind, payment: ReturnType<typeof useVenuePayment>, form: OrderForm<UserCoupon>,
) => useBookingToPay<ReservationOrder, VenueReservation>({
  name: `venue:${kind}`,
  async list(isMeant = () => false) {
    const isOfKind = (row: VenueReservation) => kindOf(row.reservationType) === kind
    // The list mixes all kinds, and two kinds can use the same id, so a row must also have the
    // right kind before `isMeant` may accept it.
    const rows = await loadBookings(page => listReservations(page), [currentStates], row => isOfKind(row) && isMeant(row))
    return rows.filter(row => isOfKind(row) && ![venueStates.cancelled, venueStates.refunded].includes(readVenueOrderStatus(row)))
  },
  stateOf,
  overlaps: (wanted, row) => kind === venueKinds.fitness
    ? overlapInDays([wanted.reservationDate, wanted.reservationEndDate], [row.reservationDate, lastDayOf(row)])
    : overlaps(wanted, row),
  identifyBy: ['newVenueId', 'newVenueName', 'detailId', 'reservationDate', 'packageId', 'userCouponId',
    ...kind === venueKinds.fitness ? ['reservationEndDate' as const] : ['startTime' as const, 'endTime' as const]],
  filledByApp: ['amount', 'realMoney'],
  subjectOf: orderId => subjectOf({ orderId, reservationType: kind }),
  extra: { reservationType: kind },
  create: order => addReservation(kind, order),
  isTaken: (wanted, own) => isTaken(kind, wanted, own),
  cancel: row => cancelBooking(row, '重新预约'),
  paidBy: row => ({ number: keyOf(row).orderId, amount: dueOf(row), paidAt: row.payTime, extra: { reservationType: kind } }),
  amountOf: booking => dueOf(booking) ?? 0,
  describeTime: reservationTime,
  pageOf: orderId => buildReservationResultUrl({ orderId, reservationType: kind }),
}, payment, form)
