/** Pays reservations of places, and finds out whether they are paid. */
import type { MaybeRefOrGetter } from 'vue'
import { toast } from '@/platform/dialogs'
import { formatAddress } from '@/platform/pages'
import { closed, open, paid, type PaymentState } from '@/services/payment/answers'
import { defineOrderPayment, type Interest, type OrderPaymentOptions } from '@/services/payment/definePayment'
import { endPayments, isOrderAnnounced } from '@/services/payment/ledger'
import { refusedOrders } from '@/services/payment/refusedOrders'
import { homeAddress, type SettledPayment } from '@/services/payment/results'
import type { PaymentOutcome, PaymentPopupRef } from '@/services/payment/types'
import { confirmNothing } from '@/services/payment/unifiedPay'
import { amountIn } from '@/utils/money'
import { cancelReservation, getVenueBalance, kindOf, payReservation, venueKinds, type VenueReservation } from './api/venue'
import { findReservation } from './findReservation'
import { isPaid, readVenueOrderStatus, type ReservationKey } from './reservations'

export const fetchVenueBalance = async () => await getVenueBalance().catch(() => undefined) ?? { balance: 0 }

export const buildReservationResultUrl = ({ orderId, reservationType }: ReservationKey) => formatAddress({
  path: 'pagesProperty/venueRent/reservationResult', query: { orderId, ...(reservationType && { reservationType }), timeout: '0' },
})

/** The page of a booking that has been paid, though the service may not know that yet. */
export const paidResultUrl = (key: ReservationKey) => `${buildReservationResultUrl(key)}&paid=1`

/** Names a reservation for the payments, the same from every page. */
export const subjectOf = ({ orderId, reservationType }: ReservationKey) => `${orderId}:${kindOf(reservationType)}`

/** Returns whether the user has read that a booking is paid. An older record of it may still say that it isn't. */
export const isToldPaid = (key: ReservationKey) => isOrderAnnounced(`venue:${subjectOf(key)}:`, key.orderId)

/** Cancels a booking. The service refunds what was paid. */
export async function cancelBooking(key: ReservationKey, refundReason: string) {
  await cancelReservation(kindOf(key.reservationType), { orderId: key.orderId, refundReason })
  endPayments(`venue:${subjectOf(key)}`, key.orderId)
}

/** A payment that an earlier release has stored may lack the kind. Drop `undefined` here in March 2027. */
const reservedBy = ({ outTradeNo, extra }: SettledPayment): ReservationKey =>
  ({ orderId: outTradeNo, reservationType: extra?.reservationType as string | undefined })

export const refusedReservations = refusedOrders('venue')

const usePayment = defineOrderPayment<ReservationKey>('venue', {
  scene: 'venue',
  webviewTitle: venueKinds.A.payment,
  subtitle: '请选择本次预约的支付渠道',
  fetchBalance: fetchVenueBalance,
  answersOrder: true,
  pay: ({ orderId, reservationType }, { payChannel = 1, channelCode = 'BALANCE' }, code) => refusedReservations.note(
    subjectOf({ orderId, reservationType }), payReservation(kindOf(reservationType), { orderId, channelCode, payChannel }, code)),
  queryOrder: payment => queryVenueReservationPayState(reservedBy(payment)),
  successPage: payment => paidResultUrl(reservedBy(payment)),
  resultActions: (orderId, extra) => ({ primaryAction: buildReservationResultUrl({ orderId, ...extra }), secondaryAction: homeAddress }),
})

export function useVenuePayment(interest?: MaybeRefOrGetter<Interest | undefined>) {
  const payment = usePayment(interest)
  const pay = (popup: PaymentPopupRef, { reservationType, ...options }: OrderPaymentOptions & ReservationKey) => payment.pay(popup, {
    ...options, reservationType, subject: subjectOf({ ...options, reservationType }), extra: { reservationType: kindOf(reservationType) },
  })
  return {
    ...payment,
    async pay(popup: PaymentPopupRef, options: OrderPaymentOptions & ReservationKey): Promise<PaymentOutcome> {
      const { amount } = options
      if (String(amount ?? '').trim() === '' || Number.isNaN(Number(amount))) {
        toast('预约金额有误，请刷新后重试')
        return { status: 'fail' }
      }
      if (Number(amount) <= 0) return { status: 'success' }
      return pay(popup, { replaceCurrentPage: false, ...options })
    },
    /** Pays a new booking, and then opens its page. */
    payBooking: (popup: PaymentPopupRef, order: Pick<OrderPaymentOptions, 'amount' | 'timeLeft'> & ReservationKey) =>
      pay(popup, { ...order, webviewTitle: venueKinds[kindOf(order.reservationType)].payment }),
  }
}

/**
 * The amount to be paid for a booking, in yuan, with its coupon if the service names that price. A 0 beside another amount doesn't
 * count, and a missing amount doesn't mean free.
 */
export function dueOf({ realMoney, amount }: Pick<VenueReservation, 'realMoney' | 'amount'>) {
  const amounts = [realMoney, amount].map(amountIn).filter(known => known !== undefined)
  return amounts.find(Boolean) ?? amounts[0]
}

/**
 * The amount to be paid for a new booking. The user has read its price. With a coupon the record may still name the full price as its
 * `amount`, and then the price that the user has read counts.
 */
export function dueForNew({ realMoney, amount }: Pick<VenueReservation, 'realMoney' | 'amount'>, price: number, fullPrice?: number) {
  const named = amountIn(amount)
  return amountIn(realMoney) || (named !== fullPrice && named) || price
}

/** The user confirms a free booking with the payment password, before it is sent. */
export async function confirmFree(popup: PaymentPopupRef) {
  const isConfirmed = await confirmNothing(popup, { title: '确认支付' })
  if (!isConfirmed) toast('已取消支付')
  return isConfirmed
}

export async function queryVenueReservationPayState(key: ReservationKey): Promise<PaymentState | undefined> {
  const row = await findReservation(key)
  if (!row) return undefined
  if (isPaid(row)) return paid(row.payTime)
  // The booking was cancelled and its hours are free for others, so nobody can pay it any more.
  return readVenueOrderStatus(row) === '4' ? closed() : open
}
