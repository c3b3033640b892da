import { payChannels } from '@/api/payWay'
import type { QuietOption } from '@/api/request'
import { toast } from '@/platform/dialogs'
import { orderKinds } from '@/services/links/ordersTab'
import { closed, open, paid } from '@/services/payment/answers'
import { defineOrderPayment, showPaidToast } from '@/services/payment/definePayment'
import { endPayments, isPaymentTold } from '@/services/payment/ledger'
import { forgetOrder } from '@/services/payment/unpaidOrders'
import { userKey } from '@/store/userKey'
import { firstGiven } from '@/utils/shapes'
import {
  cancelNewVenueReservationOrder, getMyNewVenueReservationPageList, payNewVenueReservation, rentStates, type RentedVenue,
} from './api/venueRent'
import { loadBookings } from './findReservation'
import { currentRentStates, isRentPaid, type RentOrder } from './rented'
import { numbersOf } from './reservations'
import { fetchVenueBalance } from './venuePayment'
import { openMyVenues } from './venues'

export const rentOrderId = ({ orderId, id, orderNo }: Pick<RentedVenue, 'orderId' | 'id' | 'orderNo'>) =>
  firstGiven(orderId, id, orderNo) ?? ''

/** The server refunds what was paid. */
export async function cancelRented(row: Pick<RentedVenue, 'orderId' | 'id' | 'orderNo'>) {
  await cancelNewVenueReservationOrder(row.id)
  endPayments('venue-rent', rentOrderId(row))
  forgetOrder('venue-rent', numbersOf(row))
}

/** Each user's bookings as last loaded, so that their card can show at once, also after a new booking. */
const latest = new Map<string, RentedVenue[]>()
export const rentedBefore = () => latest.get(userKey('rented'))

/** Loads the latest bookings, and unless `isMeant` accepts one of these, all others that the user can still pay or use. */
export async function listRented(isMeant?: (row: RentedVenue) => boolean, options?: QuietOption) {
  const key = userKey('rented')
  const rows = await loadBookings(page => getMyNewVenueReservationPageList(page, options), [currentRentStates], isMeant)
  latest.set(key, rows)
  return rows
}

export const findRented = async (isMeant: (row: RentedVenue) => boolean) =>
  (await loadBookings(page => getMyNewVenueReservationPageList(page, { quiet: true }), [currentRentStates, ['']], isMeant)).find(isMeant)

/** The server's list may show a payment late. */
export const withToldPayment = (order: RentOrder): RentOrder =>
  order.status === rentStates.unpaid && isPaymentTold({ thing: 'venue-rent:', number: rentOrderId(order) })
    ? { ...order, status: rentStates.paid }
    : order

const myVenues = `/pages/car/order?moduleCode=${orderKinds.venues}`
export const showBooked = (text: string) => openMyVenues().then(() => toast({ text, icon: 'success' }))

export const useRentPayment = defineOrderPayment('venue-rent', {
  scene: 'venue',
  webviewTitle: '场地预约支付',
  subtitle: '请选择本次预约的支付渠道',
  fetchBalance: fetchVenueBalance,
  pay: ({ number }, { payChannel = payChannels.online, channelCode = 'BALANCE' }, code) =>
    payNewVenueReservation({ orderId: number, channelCode, payChannel, ...(code && { code }) }),
  async queryOrder({ number }) {
    // The number comes from the answer to a new booking, which may use any of these fields.
    const isMeant = (row: RentedVenue) => numbersOf(row).includes(number)
    const row = (await listRented(isMeant, { quiet: true })).find(isMeant)
    if (!row) return undefined
    if (isRentPaid(row)) return paid(row.payTime)
    return row.status === rentStates.cancelled ? closed() : open
  },
  successPage: () => myVenues,
  toastSuccess: showPaidToast,
  resultActions: () => ({ primaryAction: myVenues }),
})
