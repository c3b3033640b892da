import { push } from '@/platform/pages'
import { wait } from '@/platform/timers'
import { allinpayMessage, isAllinpayLaunched, launchAllinpay, providerParams } from '@/services/payment/allinpayPayment'
import { failureText } from './answers'
import type { OnlinePaymentOptions } from './options'
import { DEFAULT_PENDING_KEY, isPending, keepPendingPayment, takePendingPayment, type PendingPayment } from './pending'
import type { SettledPayment } from './results'
import { settle } from './settle'

/** Opens where the user pays, and asks meanwhile how the payment stands. */
async function payOutside(online: OnlinePaymentOptions, payment: SettledPayment, open: () => Promise<unknown>) {
  const { pendingKey = DEFAULT_PENDING_KEY, replaceCurrentPage = false } = online
  const pending = keepPendingPayment(pendingKey, { ...payment, replaceCurrentPage })
  void watch(online, pendingKey, pending)
  try {
    await open()
  } catch (refusal) {
    takePendingPayment(pendingKey, pending)
    throw refusal
  }
}

export const payOnPaymentPage = (online: OnlinePaymentOptions, payment: SettledPayment, url: string) =>
  payOutside(online, payment, () => push('/pagesSub/pay/paymentWebview', { url, title: online.webviewTitle ?? '支付' }))

export function payInPaymentApp(online: OnlinePaymentOptions, payment: SettledPayment, params: object) {
  const launch = () => launchAllinpay(payment.payChannel!.toLowerCase(), providerParams(params)).catch((refusal) => {
    if (!isAllinpayLaunched(refusal)) throw { msg: allinpayMessage(refusal) }
  })
  // Some phones never tell that an app has opened.
  return payOutside(online, payment, () => Promise.race([launch(), wait(3000)]))
}

/** Until somebody has settled the payment, another one has taken its place or its time is up. */
async function watch({ queryOrder, successRedirect }: OnlinePaymentOptions, key: string, payment: PendingPayment) {
  for (await wait(3000); isPending(key, payment); await wait(3000)) {
    try {
      settle(key, payment, await queryOrder({ ...payment }), successRedirect)
    } catch (error) {
      console.warn('at services/payment/paymentFlow/paymentPage: webview 收银台轮询查单失败', failureText(error))
    }
  }
}
