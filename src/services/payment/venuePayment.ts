/** Pays reservations of places, and finds out whether they are paid. */
import {
  getMyActivityReservationPageAllList, getNewVenueReservationUserBalance, payActivityReservation, payCateringReservation,
  payFitnessReservation, type VenueReservation,
} from '@/api/venueReservation'
import { toast } from '@/platform/dialogs'
import { payOrder, type OrderPaymentOptions } from './orderPayment'
import {
  recoverPendingPayment, VENUE_ORDER_LIST_PENDING_KEY, VENUE_RESERVATION_RESULT_PENDING_KEY, type SettledPayment,
} from './paymentFlow'
import { homeAddress } from './paymentFlow/results'
import type { PaymentOutcome, PaymentPopupRef } from './unifiedPayment'

type Id = string | number

const payEndpoints: Record<string, typeof payActivityReservation> = { B: payCateringReservation, C: payFitnessReservation }

/**
 * A failed query or an empty answer counts as a balance of 0, so it doesn't keep the user from
 * paying in another way.
 */
export const fetchVenueBalance = async () => await getNewVenueReservationUserBalance().catch(() => undefined) ?? { balance: 0 }

export async function payVenueReservation(popup: PaymentPopupRef, { orderId, amount, reservationType = '', ...options }:
  OrderPaymentOptions & { orderId: Id, /** "A" activity, "B" catering, "C" fitness. */ reservationType?: string },
): Promise<PaymentOutcome> {
  // `Number('')` and `Number(null)` are 0, so a missing amount has to stop here. Otherwise the
  // check for `<= 0` below would report it as paid.
  if (String(amount ?? '').trim() === '' || Number.isNaN(Number(amount))) {
    toast('预约金额有误，请刷新后重试')
    return { status: 'fail' }
  }
  // Nothing is due, so this answers success without a popup or a request.
  if (Number(amount) <= 0) return { status: 'success', payChannel: 2, mode: 'instant' }

  // 'c' becomes 'C' and pays as fitness. 'A', an empty type and unknown ones fall back to the
  // activity endpoint.
  const pay = payEndpoints[reservationType.toUpperCase()] ?? payActivityReservation
  // The caller's `options` come last and win over these defaults. `payVenueBooking` uses this to
  // set its own `pendingKey` and to replace the current page.
  return payOrder(popup, orderId, {
    amount,
    subtitle: '请选择本次预约的支付渠道',
    fetchBalance: fetchVenueBalance,
    pendingKey: VENUE_RESERVATION_RESULT_PENDING_KEY,
    webviewTitle: '场地预约支付',
    successRedirect: venueReservationResultRedirect,
    resultActions: reservationResultActions(orderId),
    replaceCurrentPage: false,
    ...options,
  }, {
    scene: 'venue',
    pay: ({ payChannel = 1, channelCode = 'BALANCE' }, code) => pay({ orderId, channelCode, payChannel }, code),
    query: () => queryVenueReservationPayState(orderId),
  })
}

export const buildReservationResultUrl = (orderId: Id, timeout: Id = 0) =>
  `/pagesProperty/venueRent/reservationResult?orderId=${encodeURIComponent(orderId)}&timeout=${timeout}`

export const venueReservationResultRedirect = ({ outTradeNo }: Pick<SettledPayment, 'outTradeNo'>) => buildReservationResultUrl(outTradeNo)

export const reservationResultActions = (orderId: Id, secondaryAction = homeAddress) =>
  ({ primaryAction: buildReservationResultUrl(orderId), secondaryAction })

/** Settles a payment that was left open in a list of reservations. */
export const recoverVenueOrderPayment = () => recoverPendingPayment({
  pendingKey: VENUE_ORDER_LIST_PENDING_KEY,
  queryOrder: ({ outTradeNo }) => queryVenueReservationPayState(outTradeNo),
  successRedirect: venueReservationResultRedirect,
})

/** Settles one that was left open where a reservation shows. */
export const recoverReservationPayment = () => recoverPendingPayment({
  pendingKey: VENUE_RESERVATION_RESULT_PENDING_KEY,
  queryOrder: ({ outTradeNo }) => queryVenueReservationPayState(outTradeNo),
  successRedirect: venueReservationResultRedirect,
})

const pageSize = 20
/**
 * The search covers at most 5 × 20 = 100 reservations. One further down the list counts as not
 * found.
 */
const pagesRead = 5

/** The user's reservation with this number; one that has only its digits in common comes second. */
export async function findReservation(number: string) {
  const digits = number.replace(/\D/g, '')
  // The check for an empty `wanted` matters for numbers without digits, which leave nothing to
  // compare with.
  const has = (wanted: string) => ({ orderId, id, orderNo }: VenueReservation) =>
    Boolean(wanted) && [orderId, id, orderNo].some(own => String(own) === wanted)
  let similar: VenueReservation | undefined
  for (let pageNum = 1; pageNum <= pagesRead; pageNum++) {
    const { rows } = await getMyActivityReservationPageAllList({ pageNum, pageSize, status: '' }, { quiet: true })
    const found = rows.find(has(number))
    if (found) return found
    // Only the first similar row is kept, and the search goes on. For 'VR120', a row with id 120
    // on page 1 loses to one with orderNo 'VR120' on page 2.
    similar ??= rows.find(has(digits))
    // A page that isn't full is the last one.
    if (rows.length < pageSize) break
  }
  return similar
}

/**
 * Answers undefined when the number is empty or no reservation is found, and rejects when the list
 * can't be read. Callers must not take either for unpaid.
 */
export async function queryVenueReservationPayState(orderId: Id) {
  const number = String(orderId ?? '').trim()
  const row = number && await findReservation(number)
  if (!row) return undefined
  // The row's own number comes first, since the reservation may have been found by its digits
  // only.
  const outTradeNo = String(row.orderId || row.id || number)
  // Either field is enough: payStatus '1' with status '2' counts as paid. `String` lets numbers
  // and strings compare alike.
  const paid = ['5', '3'].includes(String(row.payStatus)) || ['2', '3', '5'].includes(String(row.status))
  return paid
    ? { paid, outTradeNo, paidAt: row.payTime ?? '', raw: row }
    : { paid, outTradeNo, payStatus: String(row.payStatus ?? '1'), status: 'pending', raw: row }
}
