/*
 * Plays WeChat's login and payment. Any end of the payment screen other than `pay`, even leaving
 * it without a choice, is thrown as a cancellation.
 */
import type { WeixinPay } from '../weixinPay'
import { now } from '../now'
import { showPaymentApp } from './paymentApps'

export const login: WeixinPay['login'] = async () => ({ code: `simulated-${now()}` })

export const requestPayment: WeixinPay['requestPayment'] = async (params) => {
  if (await showPaymentApp('wechat', params.package.replace('prepay_id=', '')) !== 'pay') {
    throw { errMsg: 'requestPayment:fail cancel' }
  }
}
