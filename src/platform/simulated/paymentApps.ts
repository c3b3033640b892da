/** The payment apps, and the provider behind them: an order is paid only when the user has paid here. */
import { envConfig } from '@/envConfig'
import { phoneScreen, toast } from '../dialogs'
import { http } from '../http'
import { lifecycle } from '../lifecycle'
import PaymentApp from './PaymentApp.vue'

export type PaymentAppName = 'wechat' | 'alipay' | 'unionpay'

const ask = async (action: string, reqsn: string, method = 'POST') => {
  const url = `${new URL('/allinpay/', envConfig.BASE_URL)}${action}?reqsn=${encodeURIComponent(reqsn)}`
  return JSON.parse((await http({ url, method }).reply).text) as { msg?: string, merchant?: string, subject?: string, amount?: number }
}

/** Returns what the user did: paid, cancelled, or neither. */
export async function showPaymentApp(app: PaymentAppName, reqsn: string) {
  const order = await ask('order', reqsn, 'GET')
  lifecycle.emit('hide')
  const choice = await phoneScreen<'pay' | 'cancel'>(PaymentApp, { app, ...order })
  try {
    const { msg } = choice ? await ask(choice, reqsn) : {}
    if (msg) toast(msg)
  } finally {
    lifecycle.emit('show')
  }
  return choice
}
