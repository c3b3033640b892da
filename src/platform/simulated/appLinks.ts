import { modal } from '../dialogs'
import { showPaymentApp } from './paymentApps'

export async function open(url: string) {
  const query = new URLSearchParams(new URLSearchParams(url.split('?')[1]).get('query') ?? '')
  const payment = query.get('payinfo')
  if (!payment) return modal({ title: '模拟：打开其他应用', text: url, showCancel: false, confirmText: '返回 Welmo' })
  void showPaymentApp('alipay', JSON.parse(payment).reqsn)
}
