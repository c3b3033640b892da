/*
 * Defines how venue reservations are paid, cancelled and checked. `useVenuePayment` wraps the
 * shared order payment and adds the kind of venue to the subject and the extra data of each
 * payment. That stored data later lets `reservedBy` rebuild the key with which the state is
 * queried and the result page opened. `cancelBooking` clears the app's own payment records under
 * the same subject, so both sides must build it with `subjectOf`.
 */
import type { MaybeRefOrGetter } from 'vue'
import { payChannels } from '@/api/payWay'
import { toast } from '@/platform/dialogs'
import { formatAddress } from '@/platform/pages'
import { closed, open, paid, type PaymentState } from '@/services/payment/answers'
import { defineOrderPayment, type PaymentPageOptions, type OrderPaymentOptions } from '@/services/payment/definePayment'
import { endPayments, isPaymentTold } from '@/services/payment/ledger'
import { homeAddress, type PaymentOrder } from '@/services/payment/results'
import type { PaymentOutcome, PaymentPopupRef } from '@/services/payment/types'
import { confirmNothing } from '@/services/payment/unifiedPay'
import { forgetOrder } from '@/services/payment/unpaidOrders'
import { amountIn } from '@/utils/money'
import {
  cancelReservation, getVenueBalance, kindDetails, kindOf, payReservation, venueKinds, venueStates, type VenueReservation,
} from './api/venue'
import { findReservation } from './findReservation'
import { isPaid, keyOf, numbersOf, readVenueOrderStatus, type ReservationKey } from './reservations'

/**
 * A failed request and an empty answer both give a balance of 0.
 */
export const fetchVenueBalance = async () => await getVenueBalance().catch(() => undefined) ?? { balance: 0 }

/**
 * `timeout` is in every query, so `paidResultUrl` can append its parameter with "&".
 */
export const buildReservationResultUrl = ({ orderId, reservationType }: ReservationKey) => formatAddress({
  path: 'pagesProperty/venueRent/reservationResult', query: { orderId, ...(reservationType && { reservationType }), timeout: '0' },
})

/** `paid=1` makes the page wait until the server shows the payment. */
export const paidResultUrl = (key: ReservationKey) => `${buildReservationResultUrl(key)}&paid=1`

/** Returns the key under which the app stores the payments of a reservation. */
export const subjectOf = ({ orderId, reservationType }: ReservationKey) => `${orderId}:${kindOf(reservationType)}`

export const isToldPaid = (key: ReservationKey) => isPaymentTold({ thing: `venue:${subjectOf(key)}:`, number: key.orderId })

/** The server refunds what was paid. */
export async function cancelBooking(record: Partial<VenueReservation>, refundReason: string) {
  // The server must cancel first. If it refuses and the call throws, the app keeps its payment
  // records and the order can still be paid.
  const key = keyOf(record)
  await cancelReservation(key.reservationType, { orderId: key.orderId, refundReason })
  endPayments(`venue:${subjectOf(key)}`, key.orderId)
  forgetOrder(`venue:${key.reservationType}`, numbersOf(record))
}

/** Earlier releases have stored payments without the type. In March 2027, delete `| undefined` here and in `orderKindOf`. */
const reservedBy = ({ number, extra }: PaymentOrder): ReservationKey =>
  ({ orderId: number, reservationType: extra?.reservationType as string | undefined })

const usePayment = defineOrderPayment<Pick<ReservationKey, 'reservationType'>>('venue', {
  scene: 'venue',
  webviewTitle: kindDetails[venueKinds.activity].payment,
  subtitle: '请选择本次预约的支付渠道',
  fetchBalance: fetchVenueBalance,
  returnsOrder: true,
  orderKindOf: ({ extra }) => `venue:${kindOf(extra?.reservationType as string | undefined)}`,
  // Without a chosen channel, the payment goes through the online channel with the code "BALANCE".
  pay: ({ number, reservationType }, { payChannel = payChannels.online, channelCode = 'BALANCE' }, code) =>
    payReservation(kindOf(reservationType), { orderId: number, channelCode, payChannel }, code),
  queryOrder: payment => queryVenueReservationPayState(reservedBy(payment)),
  successPage: payment => paidResultUrl(reservedBy(payment)),
  resultActions: (number, extra) => ({
    primaryAction: buildReservationResultUrl({ orderId: number, ...extra }), secondaryAction: homeAddress,
  }),
})

type VenuePaymentOptions = OrderPaymentOptions & Pick<ReservationKey, 'reservationType'>

export function useVenuePayment(interest?: MaybeRefOrGetter<PaymentPageOptions | undefined>) {
  const payment = usePayment(interest)
  // Adds the kind to the payment. The two `pay` calls in the object returned below reach this
  // function, not the `pay` method there.
  const pay = (popup: PaymentPopupRef, options: VenuePaymentOptions) => {
    const { number, reservationType } = options
    return payment.pay(popup, {
      ...options, subject: subjectOf({ orderId: number, reservationType }), extra: { reservationType: kindOf(reservationType) },
    })
  }
  return {
    ...payment,
    async pay(popup: PaymentPopupRef, options: VenuePaymentOptions): Promise<PaymentOutcome> {
      const { amount } = options
      // A blank text must be caught first, because `Number('')` is 0 and the booking would then
      // pass as free. "abc" gives NaN and fails as well.
      if (String(amount ?? '').trim() === '' || Number.isNaN(Number(amount))) {
        toast('预约金额有误，请刷新后重试')
        return { status: 'fail' }
      }
      // With nothing to pay, the popup stays closed and the caller goes on as after a payment.
      if (Number(amount) <= 0) return { status: 'success' }
      return pay(popup, { replaceCurrentPage: false, ...options })
    },
    // Goes straight to the inner `pay`, so the checks of the amount above don't apply here.
    payBooking: (popup: PaymentPopupRef, order: Pick<VenuePaymentOptions, 'number' | 'reservationType' | 'amount' | 'timeLeft'>) =>
      pay(popup, { ...order, webviewTitle: kindDetails[kindOf(order.reservationType)].payment }),
  }
}

/** The server may send 0 as `realMoney` of an unpaid reservation. */
export function dueOf({ realMoney, amount }: Pick<VenueReservation, 'realMoney' | 'amount'>) {
  // The first amount other than 0 wins: 0 and 30 give 30. Two zeros give 0, which means free, and
  // two unreadable values give undefined, which means unknown.
  const amounts = [realMoney, amount].map(amountIn).filter(value => value !== undefined)
  return amounts.find(Boolean) ?? amounts[0]
}

/**
 * Chooses what to charge right after booking. A listed amount equal to the full price tells
 * nothing about the reduction, so `price` is used: with `realMoney` 0, `amount` 100, `fullPrice`
 * 100 and `price` 80, the result is 80. With `amount` 90 it is 90. A `realMoney` other than 0
 * comes before both.
 */
export function dueForNew({ realMoney, amount }: Pick<VenueReservation, 'realMoney' | 'amount'>, price: number, fullPrice?: number) {
  const listedAmount = amountIn(amount)
  return amountIn(realMoney) || (listedAmount !== fullPrice && listedAmount) || price
}

/**
 * Asks the user to confirm a booking that costs nothing. The caller must go on only if this
 * returns a true value.
 */
export async function confirmFree(popup: PaymentPopupRef) {
  const isConfirmed = await confirmNothing(popup, { title: '确认支付' })
  if (!isConfirmed) toast('已取消支付')
  return isConfirmed
}

/**
 * Returns undefined if the reservation isn't found, which says nothing about its payment. Payment
 * is checked before cancellation, so a row that counts as paid is never reported as closed.
 */
export async function queryVenueReservationPayState(key: ReservationKey): Promise<PaymentState | undefined> {
  const row = await findReservation(key, { isCurrent: true })
  if (!row) return undefined
  if (isPaid(row)) return paid(row.payTime)
  // A cancelled reservation can't be paid any more, because others can book its hours.
  return readVenueOrderStatus(row) === venueStates.cancelled ? closed() : open
}
