/*
 * Adapts the shared booking-to-pay flow to rented venues: it says how bookings are listed, created
 * and cancelled, what state a row is in, when two bookings collide and how much is due. The venue
 * is read from its ref at the time of a call, so callbacks see it as soon as it has loaded. Before
 * that, an empty venue stands in and counts as one without vouchers.
 */
import type { Ref } from 'vue'
import type { UserCoupon } from '@/api/coupon'
import type { OrderForm } from '@/composables/useOrderToPay'
import {
  addRentReservation, rentStates, type RentedVenue, type RentVenue, type VenueRentReservation,
} from '@/features/venues/api/venueRent'
import { isTakenByOthers } from '@/features/venues/hourUsage'
import { isRentPast, lastRentDayOf, rentTimeText, toRentOrder } from '@/features/venues/rented'
import { overlapInDays, overlaps } from '@/features/venues/reservations'
import { useBookingToPay } from '@/features/venues/useBookingToPay'
import { dueOf } from '@/features/venues/venuePayment'
import { cancelRented, listRented, rentOrderId, type useRentPayment } from '@/features/venues/venueRentPayment'
import { loadHours, openingOf } from './rentHours'

const unpaidBookingsPage = `/pagesProperty/venueRent/apply-list?status=${rentStates.unpaid}`

/**
 * The order of the checks matters: paid and in-use rows leave first, then an unpaid row with
 * nothing due counts as ended. What remains is unpaid with a sum open, and the time decides
 * whether it can still be paid.
 */
function stateOf(row: RentedVenue) {
  const order = toRentOrder(row)
  if ([rentStates.paid, rentStates.inUse].includes(order.status)) return 'paid'
  if (order.status !== rentStates.unpaid || dueOf(order) === 0) return 'ended'
  return isRentPast(order) ? 'late' : 'payable'
}

export function useRentOrder(
  venue: Readonly<Ref<RentVenue | undefined>>, payment: ReturnType<typeof useRentPayment>, form: OrderForm<UserCoupon>,
) {
  const opening = () => openingOf(venue.value ?? {})
  /** A booking that this phone has just sent has no `consumeType`, only a `payType`. */
  function toOrder(booking: Partial<RentedVenue>) {
    const order = toRentOrder(booking)
    const policy = venue.value?.pricingPolicyList?.find(({ pricingPolicyType }) => pricingPolicyType === String(booking.payType))
    return { ...order, consumeType: order.consumeType || (opening().byVoucher && policy?.pricingPolicyTypeName) || '' }
  }
  // First and last day of a booking; the last stays undefined if none can be worked out.
  const daysOf = (booking: Partial<RentedVenue>): [string, string | undefined] =>
    [booking.reservationDate ?? '', lastRentDayOf(toOrder(booking))?.format('YYYY-MM-DD')]

  return useBookingToPay<VenueRentReservation, RentedVenue>({
    name: 'venue-rent',
    list: async isMeant =>
      (await listRented(isMeant)).filter(row => ![rentStates.refunded, rentStates.cancelled].includes(toRentOrder(row).status)),
    stateOf,
    // Voucher bookings cover whole days, so their clock times can't tell them apart and the days
    // are compared.
    overlaps: (wanted, row) => opening().byVoucher
      ? overlapInDays(daysOf(wanted), daysOf(row))
      : overlaps(wanted, row),
    identifyBy: ['newVenueId', 'newVenueName', 'reservationDate', 'startTime', 'endTime', 'payType', 'userCouponId', 'purpose'],
    filledByApp: ['amount'],
    create: addRentReservation,
    /** If the taken hours can't be loaded, the server decides when it gets the booking. */
    isTaken: async (wanted, own) => !opening().byVoucher
      && isTakenByOthers(await loadHours(wanted.newVenueId, opening(), wanted.reservationDate).catch(() => []), wanted, own),
    cancel: cancelRented,
    paidBy: row => ({ number: rentOrderId(row), amount: dueOf(toRentOrder(row)), paidAt: row.payTime }),
    amountOf: booking => dueOf(toRentOrder(booking)) ?? 0,
    describeTime: booking => rentTimeText(toOrder(booking)),
    pageOf: () => unpaidBookingsPage,
  }, payment, form)
}
