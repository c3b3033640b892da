import {
  addRentReservation, cancelNewVenueReservationOrder, type RentedVenue, type VenueRentReservation,
} from '@/features/venues/api/venueRent'
import { useUnpaidOrder } from '@/features/venues/useUnpaidOrder'
import { listLatestRented, rentOrderId } from '@/features/venues/venueRentPayment'

export const useRentOrder = () => useUnpaidOrder<VenueRentReservation, RentedVenue>({
  listUnpaid: async () => (await listLatestRented()).filter(({ status }) => status === '0'),
  choices: ['newVenueId', 'reservationDate', 'startTime', 'endTime', 'payType', 'userCouponId', 'purpose'],
  numberOf: rentOrderId,
  add: addRentReservation,
  cancel: ({ id }) => cancelNewVenueReservationOrder(id),
})
