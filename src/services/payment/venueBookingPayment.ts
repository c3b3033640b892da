/** Pays a booking that has just been made, and leads to it. */
import type { ReservationKind } from '@/api/venue'
import { hideLoading, showLoading } from '@/platform/dialogs'
import { redirect } from '@/platform/pages'
import { setStorage } from '@/platform/storage'
import { wait } from '@/platform/timers'
import { isReservation } from '@/services/venue/reservations'
import { recoverPendingPayment } from './paymentFlow'
import { unifiedPay, type PaymentPopupRef } from './unifiedPayment'
import {
  buildReservationResultUrl, fetchVenueBalance, findReservation, payVenueReservation, queryVenueReservationPayState,
  venueReservationResultRedirect,
} from './venuePayment'

/** Each kind keeps its open payment apart. */
const payments: Record<ReservationKind, { pendingKey: string, webviewTitle: string }> = {
  A: { pendingKey: 'payment-flow:venue-activity', webviewTitle: '场地预约支付' },
  B: { pendingKey: 'payment-flow:venue-catering', webviewTitle: '私享场地预约支付' },
  C: { pendingKey: 'payment-flow:venue-fitness', webviewTitle: '健身场地预约支付' },
}

const tries = 8

/** Opens a booking once the service lists it, which may take some seconds; in the end also without. */
export async function awaitReservationResult(orderId: string) {
  showLoading('预约确认中')
  for (let left = tries; left; left--) {
    const found = await findReservation(orderId).catch(() => undefined)
    if (found && isReservation(found, orderId)) {
      setStorage('VenueReservationResultDetail', found)
      break
    }
    await wait(800)
  }
  hideLoading()
  await redirect(buildReservationResultUrl(orderId))
}

/** `amount` is what the service asks for this booking; nobody but the service makes one free. */
export function payVenueBooking(popup: PaymentPopupRef, kind: ReservationKind, { orderId, amount }: { orderId: string, amount: number }) {
  if (amount > 0) {
    return payVenueReservation(popup, { orderId, amount, reservationType: kind, ...payments[kind], replaceCurrentPage: true })
  }
  return unifiedPay(popup, {
    scene: 'venue', title: '确认支付', subtitle: '请选择本次预约的支付渠道', amount: 0, fetchBalance: fetchVenueBalance,
    onZeroAmount: () => awaitReservationResult(orderId),
  })
}

export const recoverVenueBookingPayment = (kind: ReservationKind) => recoverPendingPayment({
  pendingKey: payments[kind].pendingKey,
  queryOrder: ({ outTradeNo }) => queryVenueReservationPayState(outTradeNo),
  successRedirect: venueReservationResultRedirect,
})
