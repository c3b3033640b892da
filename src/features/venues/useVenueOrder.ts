import { firstGiven } from '@/utils/shapes'
import {
  addReservation, cancelReservation, kindOf, listReservations, type ReservationKind, type ReservationOrder, type VenueReservation,
} from './api/venue'
import { useUnpaidOrder } from './useUnpaidOrder'

const numberOf = ({ orderId, id }: VenueReservation) => firstGiven(orderId, id) ?? ''

export const useVenueOrder = (kind: ReservationKind) => useUnpaidOrder<ReservationOrder, VenueReservation>({
  listUnpaid: async () => {
    const { rows } = await listReservations({ pageNum: 1, pageSize: 20, status: '1' }, { quiet: true })
    return rows.filter(row => kindOf(row.reservationType) === kind)
  },
  choices: ['newVenueId', 'detailId', 'reservationDate', 'reservationEndDate', 'startTime', 'endTime', 'packageId', 'userCouponId'],
  numberOf,
  add: order => addReservation(kind, order),
  cancel: row => cancelReservation(kind, { orderId: numberOf(row), refundReason: '重新预约' }),
})
