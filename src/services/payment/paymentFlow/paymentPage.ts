/*
 * Sends the user to a provider's page or a payment app, while questions to the server decide how
 * the payment ended. Both ways run through `payOutside`, which stores the open payment, starts
 * `watch` on that record and then opens the page or app. The stored record ties them together:
 * once it is settled, cleared or replaced, `isPending` turns false and `watch` is no longer
 * wanted.
 */
import { push } from '@/platform/pages'
import { wait } from '@/platform/timers'
import { allinpayMessage, isAllinpayLaunched, launchAllinpay, providerParams } from '@/services/payment/allinpayPayment'
import { followPayment } from './asking'
import type { OnlinePaymentOptions } from './options'
import { clearPendingPayment, DEFAULT_PENDING_KEY, isPending, keepPendingPayment, notePayment, type PendingPayment } from './pending'
import type { SettledPayment } from './results'
import { settle } from './settle'

/** Opens where the user pays, and asks meanwhile how the payment stands. */
async function payOutside(
  online: OnlinePaymentOptions, payment: SettledPayment, open: (noteReturn: () => void) => Promise<unknown>,
) {
  const { pendingKey = DEFAULT_PENDING_KEY, replaceCurrentPage = false } = online
  const pending = keepPendingPayment(pendingKey, { ...payment, replaceCurrentPage, openedAt: Date.now() })
  void watch(online, pendingKey, pending)
  try {
    // Renews `openedAt`, so the 30 seconds in which "not paid yet" means nothing start again from
    // here.
    await open(() => notePayment(pendingKey, pending, { openedAt: Date.now() }))
  } catch (refusal) {
    // Without its record the payment is no longer pending, which also ends the questions begun
    // above.
    clearPendingPayment(pendingKey)
    throw refusal
  }
}

export const payOnPaymentPage = (online: OnlinePaymentOptions, payment: SettledPayment, url: string) =>
  payOutside(online, payment, async (noteReturn) => {
    const { channel } = await push('/pagesSub/pay/paymentWebview', { url, title: online.webviewTitle ?? '支付' })
    channel.on('left', noteReturn)
  })

/**
 * After 3 seconds without word the launch passes as done; a refusal that comes later no longer
 * clears the record.
 */
export function payInPaymentApp(online: OnlinePaymentOptions, payment: SettledPayment, params: object) {
  const launch = () => launchAllinpay(payment.payChannel!.toLowerCase(), providerParams(params)).catch((refusal) => {
    if (!isAllinpayLaunched(refusal)) throw { msg: allinpayMessage(refusal) }
  })
  // Some phones never tell that an app has opened.
  return payOutside(online, payment, noteReturn => Promise.race([launch().then(noteReturn), wait(3000)]))
}

/** Until somebody has settled the payment, another one has taken its place or its time is up. */
const watch = ({ queryOrder, successRedirect }: OnlinePaymentOptions, key: string, payment: PendingPayment) => followPayment(
  () => queryOrder({ ...payment }),
  ({ answer }) => settle(key, payment, answer, successRedirect),
  () => isPending(key, payment),
)
