import type { Ref } from 'vue'
import {
  addRentReservation, getMyNewVenueReservationPageList, type RentedVenue, type VenueRentReservation,
} from '@/features/venues/api/venueRent'
import { loadBookingsUntil } from '@/features/venues/findReservation'
import { isTakenByOthers } from '@/features/venues/hourUsage'
import { isRentPast, rentTimeText, toRentOrder } from '@/features/venues/rented'
import { useUnpaidOrder } from '@/features/venues/useUnpaidOrder'
import { dueOf } from '@/features/venues/venuePayment'
import { cancelRented, rentOrderId, type useRentPayment } from '@/features/venues/venueRentPayment'
import { loadHours, type Opening } from './rentHours'

const unpaidBookingsPage = '/pagesProperty/venueRent/apply-list?status=0'

export const useRentOrder = (
  opening: Readonly<Ref<Opening>>, payment: ReturnType<typeof useRentPayment>,
) => useUnpaidOrder<VenueRentReservation, RentedVenue>({
  name: 'venue-rent',
  async list(isMeant) {
    const rows = await loadBookingsUntil(page => getMyNewVenueReservationPageList(page), isMeant)
    // Refunded and cancelled bookings are left out.
    return rows.filter(row => !['3', '4'].includes(toRentOrder(row).status))
  },
  isUnpaid(row) {
    const order = toRentOrder(row)
    return order.status === '0' && dueOf(order) !== 0 && !isRentPast(order)
  },
  isBooked: row => ['1', '6'].includes(toRentOrder(row).status),
  identifyBy: ['newVenueId', 'newVenueName', 'reservationDate', 'startTime', 'endTime', 'payType', 'userCouponId', 'purpose'],
  filledByApp: ['amount'],
  numberOf: rentOrderId,
  subjectOf: number => number,
  add: addRentReservation,
  isShared: () => opening.value.byVoucher,
  /** If the taken hours can't be loaded, the server decides when it gets the booking. */
  isTaken: async (wanted, own) =>
    isTakenByOthers(await loadHours(wanted.newVenueId, opening.value, wanted.reservationDate).catch(() => []), wanted, own),
  cancel: cancelRented,
  toPaidResult: row => ({ orderId: rentOrderId(row), amount: dueOf(toRentOrder(row)), paidAt: row.payTime }),
  formatTime: order => rentTimeText(toRentOrder(order)),
  pageOf: () => unpaidBookingsPage,
}, payment)
