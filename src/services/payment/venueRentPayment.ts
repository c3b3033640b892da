/** Pays bookings of rented venues, and finds out whether they are paid. Their numbers mean nothing to other reservations. */
import { getMyNewVenueReservationPageList, payNewVenueReservation, type RentedVenue } from '@/api/venueRent'
import { toast } from '@/platform/dialogs'
import { openMyVenues } from '@/services/venue/venues'
import { firstGiven } from '@/utils/shapes'
import { payOrder, type OrderPaymentOptions } from './orderPayment'
import { recoverPendingPayment, type AskedPayment, type RecoveryOptions } from './paymentFlow'
import { unifiedPay, type PaymentPopupRef } from './unifiedPayment'
import { fetchVenueBalance } from './venuePayment'

const pendingKey = 'payment-flow:venue-rent-apply'
const myVenues = '/pages/car/order?moduleCode=3'

/** The number by which a booking is paid and asked for. */
export const rentOrderId = ({ orderId, id, orderNo }: Pick<RentedVenue, 'orderId' | 'id' | 'orderNo'>) =>
  String(firstGiven(orderId, id, orderNo) ?? '')

const isPaid = ({ payStatus, status }: RentedVenue) =>
  ['5', '3'].includes(String(payStatus)) || ['1', '2', '5', '6'].includes(String(status))

/** The user's latest bookings, with the one just made among them. */
export const listLatestRented = async () =>
  (await getMyNewVenueReservationPageList({ pageNum: 1, pageSize: 10, status: '' }, { quiet: true })).rows

export async function queryVenueRentPayState({ outTradeNo }: AskedPayment) {
  const row = (await listLatestRented()).find(row => rentOrderId(row) === String(outTradeNo))
  return row && isPaid(row) ? { paid: true, outTradeNo, paidAt: row.payTime ?? '', raw: row } : undefined
}

const showBooked = (text: string) => openMyVenues().then(() => toast({ text, icon: 'success' }))
const successRedirect = () => void showBooked('支付成功')

/** `amount` is what the service asks for this booking; nobody but the service makes one free. */
export function payVenueRent(popup: PaymentPopupRef, { orderId, ...options }: OrderPaymentOptions & { orderId: string }) {
  const wishes = { title: '确认支付', subtitle: '请选择本次预约的支付渠道', fetchBalance: fetchVenueBalance, ...options }
  if (Number(options.amount) <= 0) {
    return unifiedPay(popup, { ...wishes, scene: 'venue', amount: 0, onZeroAmount: () => showBooked('预约成功') })
  }
  return payOrder(popup, orderId, {
    pendingKey, webviewTitle: '场地预约支付', successRedirect, resultActions: { primaryAction: myVenues }, ...wishes,
  }, {
    scene: 'venue',
    pay: ({ payChannel = 1, channelCode = 'BALANCE' }, code) =>
      payNewVenueReservation({ orderId, channelCode, payChannel, ...(code && { code }) }),
    query: queryVenueRentPayState,
  })
}

/** Each page that takes the money keeps its open payment apart. */
export const recoverVenueRentPayment = (page: Pick<RecoveryOptions, 'pendingKey' | 'successRedirect'> = {}) =>
  recoverPendingPayment({ pendingKey, queryOrder: queryVenueRentPayState, successRedirect, ...page })
