/*
 * Sends the user to pay on a web page or in another app and follows the payment from behind. Both
 * ways share one path: a pending record is kept, the watch starts, and only then is the page or
 * app opened. The watch asks the server every 3 seconds and hands the answers to `settle` as long
 * as the record is pending. If the opening fails, the record is cleared, which also ends the
 * watch, and the caller gets the error.
 */
import { push } from '@/platform/pages'
import { allinpayMessage, isAllinpayLaunched, launchAllinpay } from '@/utils/allinpayPayment'
import { wait } from '@/utils/wait'
import { failureText } from './answers'
import type { OnlinePaymentOptions } from './options'
import { clearPendingPayment, DEFAULT_PENDING_KEY, isPending, keepPendingPayment, type PendingPayment } from './pending'
import type { SettledPayment } from './results'
import { settle } from './settle'

/** Opens where the user pays, and asks meanwhile how the payment stands. */
async function payOutside(online: OnlinePaymentOptions, payment: SettledPayment, open: () => Promise<unknown>) {
  const { pendingKey = DEFAULT_PENDING_KEY, replaceCurrentPage = false } = online
  // The record is kept before the opening starts, and the watch isn't awaited, so questions can
  // already go out while `open` is still running.
  void watch(online, pendingKey, keepPendingPayment(pendingKey, { ...payment, replaceCurrentPage }))
  try {
    await open()
  } catch (refusal) {
    clearPendingPayment(pendingKey)
    throw refusal
  }
}

export const payOnPaymentPage = (online: OnlinePaymentOptions, payment: SettledPayment, url: string) =>
  payOutside(online, payment, () => push('/pagesSub/pay/paymentWebview', { url, title: online.webviewTitle ?? '支付' }))

export const payInPaymentApp = (online: OnlinePaymentOptions, payment: SettledPayment, params: object) =>
  payOutside(online, payment, () => launchAllinpay(payment.payChannel!.toLowerCase(), params).catch((refusal) => {
    // A refusal that arrives after the app was launched is swallowed: the user may be paying
    // there, so the record and the watch must stay.
    if (!isAllinpayLaunched(refusal)) throw { msg: allinpayMessage(refusal) }
  }))

/** Until somebody has settled the payment, another one has taken its place or its time is up. */
async function watch({ queryOrder, successRedirect }: OnlinePaymentOptions, key: string, payment: PendingPayment) {
  for (await wait(3000); isPending(key, payment); await wait(3000)) {
    try {
      // If the question fails, the record stays pending and the next round asks again.
      settle(key, payment, await queryOrder({ ...payment }), successRedirect)
    } catch (error) {
      console.warn('at utils/paymentFlow: webview 收银台轮询查单失败', failureText(error))
    }
  }
}
