/*
 * Plays the opening of another app: payment links lead to the simulated payment app, others to a
 * notice or the route without a plug-in.
 */
import { openWithoutPlugin } from '../appLinks'
import { onAnyPage } from '../dialogs'
import { os } from '../system'
import { showPaymentApp } from './paymentApps'

export async function open(url: string) {
  // The link's `query` parameter is itself an encoded query string, and `payinfo` is inside that.
  const query = new URLSearchParams(new URLSearchParams(url.split('?')[1]).get('query') ?? '')
  const payment = query.get('payinfo')
  // The real payment apps don't know the sandbox's payments.
  if (payment) void showPaymentApp('alipay', JSON.parse(payment).reqsn)
  else if (os === 'web') await onAnyPage.modal({ title: '模拟：打开其他应用', text: url, showCancel: false, confirmText: '返回 Welmo' })
  else await openWithoutPlugin(url)
}
