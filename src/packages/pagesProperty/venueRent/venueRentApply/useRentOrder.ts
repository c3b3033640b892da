/*
 * Ties venue reservations to the shared handling of unpaid orders, by saying how they are listed,
 * compared, numbered, made and cancelled.
 */
import { addRentReservation, cancelNewVenueReservationOrder, type RentedVenue, type VenueRentReservation } from '@/api/venueRent'
import { useUnpaidOrder } from '@/composables/useUnpaidOrder'
import { listLatestRented, rentOrderId } from '@/services/payment/venueRentPayment'

export const useRentOrder = () => useUnpaidOrder<VenueRentReservation, RentedVenue>({
  // Of the latest reservations, only those with status '0' count as unpaid.
  listUnpaid: async () => (await listLatestRented()).filter(({ status }) => status === '0'),
  choices: ['newVenueId', 'reservationDate', 'startTime', 'endTime', 'payType', 'userCouponId', 'purpose'],
  numberOf: rentOrderId,
  add: addRentReservation,
  cancel: ({ id }) => cancelNewVenueReservationOrder(id),
})
