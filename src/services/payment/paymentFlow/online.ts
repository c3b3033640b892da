/** Pays an order online without the cashier: by WeChat's own payment, on a page of the provider or in its app. */
import { topPage } from '@/platform/pages'
import { isWeixinMiniProgram } from '@/platform/system'
import { getPaidAt, isPaymentSuccess } from './answers'
import { normalizePayOrderResult, parsePaymentPayload } from './createAnswer'
import type { OnlinePaymentOptions } from './options'
import { payInPaymentApp, payOnPaymentPage } from './paymentPage'
import { describePayment, redirectPaymentSuccess } from './results'
import { getLoginCode, payWithWeixin } from './weixin'

interface OnlinePayment {
  status: 'success' | 'fail' | 'pending'
  outTradeNo: string
  mode: 'instant' | 'wx-native' | 'webview' | 'allinpay'
}

/**
 * "success" comes only from an order already paid at its creation or from WeChat's own payment; a
 * page or an app ends in "pending". Failures before that are thrown, as `cancelled` or with a
 * `msg`.
 */
export async function startOnlinePayment(online: OnlinePaymentOptions): Promise<OnlinePayment> {
  const { payChannel: payChannelCode = 'WECHAT', replaceCurrentPage = false, successRedirect } = online
  // Taken before the first wait, to compare with the page on top once the order exists.
  const page = topPage()
  // The login code is fetched first, so if that fails, no order is created.
  const answer = await online.createOrder(isWeixinMiniProgram
    ? { platform: 'mp-weixin', payChannelCode, code: await getLoginCode() }
    : { platform: 'app', payChannelCode })
  const order = normalizePayOrderResult(answer)
  const outTradeNo = online.orderId ?? order.outTradeNo
  const payment = describePayment(online, outTradeNo)

  // Checked before any payment data, so that a paid order isn't paid again. The redirect isn't
  // awaited.
  if (isPaymentSuccess(answer)) {
    void redirectPaymentSuccess(successRedirect, { ...payment, paidAt: getPaidAt(answer) }, replaceCurrentPage)
    return { status: 'success', outTradeNo, mode: 'instant' }
  }
  // Must precede the address and the provider's parameters: with WeChat parameters present,
  // `paymentUrl` is empty.
  if (order.wxPayParams) {
    return { status: await payWithWeixin(online, payment, order.wxPayParams), outTradeNo, mode: 'wx-native' }
  }
  // Who has left meanwhile isn't led to a payment.
  if (topPage() !== page) throw { cancelled: true }
  if (order.payMode === 'webview') {
    await payOnPaymentPage(online, payment, order.paymentUrl)
    return { status: 'pending', outTradeNo, mode: 'webview' }
  }
  // In the mini program this is false, so a payment that is neither WeChat's nor a web address
  // ends in the error.
  const params = !isWeixinMiniProgram && parsePaymentPayload(order.paymentUrl)
  if (!params) throw { msg: '无法识别支付参数，请重试' }
  await payInPaymentApp(online, payment, params)
  return { status: 'pending', outTradeNo, mode: 'allinpay' }
}
