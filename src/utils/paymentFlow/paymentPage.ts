import { push } from '@/platform/pages'
import { wait } from '@/utils/wait'
import { failureText } from './answers'
import type { OnlinePaymentOptions } from './options'
import { DEFAULT_PENDING_KEY, isPending, keepPendingPayment, type PendingPayment } from './pending'
import type { SettledPayment } from './results'
import { settle } from './settle'

/** Shows the provider's own page, and asks behind it how the payment stands. */
export async function payOnPaymentPage(online: OnlinePaymentOptions, payment: SettledPayment, url: string) {
  const { pendingKey = DEFAULT_PENDING_KEY, replaceCurrentPage = false, webviewTitle = '支付' } = online
  const record = keepPendingPayment(pendingKey, { ...payment, replaceCurrentPage })
  await push('/pagesSub/pay/paymentWebview', { url, title: webviewTitle })
  void watch(online, pendingKey, record)
}

/** Until somebody has settled the payment, another one has taken its place or its time is up. */
async function watch({ queryOrder, successRedirect }: OnlinePaymentOptions, key: string, payment: PendingPayment) {
  for (await wait(3000); isPending(key, payment); await wait(3000)) {
    try {
      settle(key, payment, await queryOrder({ ...payment }), successRedirect)
    } catch (error) {
      console.warn('at utils/paymentFlow: webview 收银台轮询查单失败', failureText(error))
    }
  }
}
