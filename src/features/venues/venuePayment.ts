/** Pays reservations of places, and finds out whether they are paid. */
import { toast } from '@/platform/dialogs'
import { closed, open, paid, type PaymentState } from '@/services/payment/answers'
import { defineOrderPayment, sayPaid, type Interest, type OrderPaymentOptions } from '@/services/payment/definePayment'
import { homeAddress } from '@/services/payment/results'
import type { PaymentOutcome, PaymentPopupRef } from '@/services/payment/types'
import { confirmNothing } from '@/services/payment/unifiedPay'
import { amountIn } from '@/utils/money'
import { getVenueBalance, kindOf, listReservations, payReservation, venueKinds, type VenueReservation } from './api/venue'
import { isPaid } from './reservations'

interface Reserved {
  /** "A" activity, "B" catering, "C" fitness. */
  reservationType?: string
}

export const fetchVenueBalance = async () => await getVenueBalance().catch(() => undefined) ?? { balance: 0 }

export const buildReservationResultUrl = (orderId: string) =>
  `/pagesProperty/venueRent/reservationResult?orderId=${encodeURIComponent(orderId)}&timeout=0`

/** The page of a booking that needs no more money, which the service may not know yet. */
export const paidResultUrl = (orderId: string) => `${buildReservationResultUrl(orderId)}&paid=1`

const usePayment = defineOrderPayment<Reserved>('venue', {
  scene: 'venue',
  webviewTitle: venueKinds.A.payment,
  subtitle: '请选择本次预约的支付渠道',
  fetchBalance: fetchVenueBalance,
  pay: ({ orderId, reservationType }, { payChannel = 1, channelCode = 'BALANCE' }, code) =>
    payReservation(kindOf(reservationType), { orderId, channelCode, payChannel }, code),
  queryOrder: ({ outTradeNo }) => queryVenueReservationPayState(outTradeNo),
  successPage: ({ outTradeNo }) => paidResultUrl(outTradeNo),
  onPaid: sayPaid,
  resultActions: orderId => ({ primaryAction: buildReservationResultUrl(orderId), secondaryAction: homeAddress }),
})

export function useVenuePayment(interest?: Interest) {
  const { pay } = usePayment(interest)
  return {
    async pay(popup: PaymentPopupRef, options: OrderPaymentOptions & Reserved): Promise<PaymentOutcome> {
      const { amount } = options
      if (String(amount ?? '').trim() === '' || Number.isNaN(Number(amount))) {
        toast('预约金额有误，请刷新后重试')
        return { status: 'fail' }
      }
      if (Number(amount) <= 0) return { status: 'success' }
      return pay(popup, { replaceCurrentPage: false, ...options })
    },
    /** Pays what has just been booked, and leads to it. */
    payBooking: (popup: PaymentPopupRef, reservationType: string, order: Pick<OrderPaymentOptions, 'orderId' | 'amount' | 'timeLeft'>) =>
      pay(popup, { ...order, reservationType, webviewTitle: venueKinds[kindOf(reservationType)].payment }),
  }
}

/**
 * What is to be paid for a booking, in yuan: with its coupon, if the service says so. A 0 beside another amount is none, and what
 * nobody names isn't free.
 */
export function dueOf({ realMoney, amount }: Pick<VenueReservation, 'realMoney' | 'amount'>) {
  const amounts = [realMoney, amount].map(amountIn).filter(known => known !== undefined)
  return amounts.find(Boolean) ?? amounts[0]
}

/** What costs nothing is confirmed by the payment password, before the service has it. */
export async function confirmFree(popup: PaymentPopupRef) {
  const isConfirmed = await confirmNothing(popup, { title: '确认支付' })
  if (!isConfirmed) toast('已取消支付')
  return isConfirmed
}

const pageSize = 20
const pagesRead = 5

/** The user's reservation with this number; one that has only its digits in common comes second. */
export async function findReservation(number: string) {
  const digits = number.replace(/\D/g, '')
  const has = (wanted: string) => ({ orderId, id, orderNo }: VenueReservation) =>
    Boolean(wanted) && [orderId, id, orderNo].includes(wanted)
  let similar: VenueReservation | undefined
  for (let pageNum = 1; pageNum <= pagesRead; pageNum++) {
    const { rows } = await listReservations({ pageNum, pageSize, status: '' }, { quiet: true })
    const found = rows.find(has(number))
    if (found) return found
    similar ??= rows.find(has(digits))
    if (rows.length < pageSize) break
  }
  return similar
}

export async function queryVenueReservationPayState(orderId: string): Promise<PaymentState | undefined> {
  const number = orderId.trim()
  const row = number && await findReservation(number)
  if (!row) return undefined
  if (isPaid(row)) return paid(row.payTime)
  // Its hours are somebody else's now: nobody can pay it any more.
  return row.status === '4' ? closed() : open
}
