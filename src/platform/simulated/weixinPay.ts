import type { WeixinPay } from '../weixinPay'
import { showPaymentApp } from './paymentApps'

export const login: WeixinPay['login'] = async () => ({ code: `simulated-${Date.now()}` })

export const requestPayment: WeixinPay['requestPayment'] = async (params) => {
  if (await showPaymentApp('wechat', params.package.replace('prepay_id=', '')) !== 'pay') {
    throw { errMsg: 'requestPayment:fail cancel' }
  }
}
