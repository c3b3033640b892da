import { addRentReservation, cancelNewVenueReservationOrder, type RentedVenue, type VenueRentReservation } from '@/api/venueRent'
import { listLatestRented, rentOrderId } from '@/services/payment/venueRentPayment'

const choices = ['newVenueId', 'reservationDate', 'startTime', 'endTime', 'payType', 'userCouponId', 'purpose'] as const
const isFor = (row: RentedVenue, wanted: VenueRentReservation) =>
  choices.every(choice => String(row[choice] ?? '') === String(wanted[choice] ?? ''))

const listUnpaid = () => listLatestRented().then(rows => rows.filter(({ status }) => String(status) === '0'), () => [])

/**
 * Makes the booking that is to be paid. An unpaid one keeps its hours from everybody, also from this user: so it is taken up
 * again for the same wishes, whatever became of its first answer, and given up when this page wants something else.
 */
export function useRentOrder() {
  let made = ''
  const isMade = (row: RentedVenue) => rentOrderId(row) === made

  /** Nothing when the service has made none. */
  return async function orderFor(wanted: VenueRentReservation): Promise<RentedVenue | undefined> {
    const unpaid = await listUnpaid()
    const same = unpaid.find(row => isFor(row, wanted))
    if (same) return same
    const former = unpaid.find(isMade)
    if (former) await cancelNewVenueReservationOrder(former.id)
    made = String(await addRentReservation(wanted) ?? '')
    if (made) return (await listUnpaid()).find(isMade) ?? { id: made, orderId: made }
  }
}
