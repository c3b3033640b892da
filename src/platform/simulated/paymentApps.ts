/*
 * Shows a simulated payment app for an order and tells the provider what the user chose. The order
 * is loaded first, then the app counts as hidden until the choice has been reported.
 */
import { envConfig } from '@/envConfig'
import { onAnyPage, toast } from '../dialogs'
import { http } from '../http'
import { lifecycle } from '../lifecycle'
import PaymentApp from './PaymentApp.vue'

export type PaymentAppName = 'wechat' | 'alipay' | 'unionpay'

const callProvider = async (action: string, reqsn: string, method = 'POST') => {
  const url = `${new URL('/allinpay/', envConfig.BASE_URL)}${action}?reqsn=${encodeURIComponent(reqsn)}`
  return JSON.parse((await http({ url, method }).reply).text) as { msg?: string, merchant?: string, subject?: string, amount?: number }
}

export async function showPaymentApp(app: PaymentAppName, reqsn: string) {
  const order = await callProvider('order', reqsn, 'GET')
  lifecycle.emit('hide')
  const choice = await onAnyPage.showPhoneScreen<'pay' | 'cancel'>(PaymentApp, { app, ...order })
  try {
    // The choice is also the name of the provider's action. If the user leaves without one,
    // nothing is sent.
    const { msg } = choice ? await callProvider(choice, reqsn) : {}
    if (msg) toast(msg)
  } finally {
    // Runs even if the provider can't be reached, or the app would go on believing that it is
    // hidden.
    lifecycle.emit('show')
  }
  return choice
}
