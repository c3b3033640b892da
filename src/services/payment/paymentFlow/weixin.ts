/** WeChat's own payment, in the mini-program. */
import { hideLoading, showLoading } from '@/platform/dialogs'
import { wait } from '@/platform/timers'
import { weixinPay } from '@/platform/weixinPay'
import { failureText, getPaidAt, getPayFailReason, paymentStatus, type PaymentAnswer } from './answers'
import type { WxPayParams } from './createAnswer'
import type { OnlinePaymentOptions } from './options'
import { openPaymentResult, redirectPaymentSuccess, type SettledPayment } from './results'

export async function getLoginCode() {
  const failed = '微信登录失败，请重试'
  const { code } = await (await weixinPay()).login().catch(({ errMsg }) => { throw { msg: errMsg || failed } })
  if (!code) throw { msg: failed }
  return code
}

/** Answers nothing when the user has paid, else why not. */
export async function askWeixin(params: WxPayParams) {
  try {
    await (await weixinPay()).requestPayment(params)
  } catch (error) {
    const { errMsg = '' } = error as { errMsg?: string }
    const cancelled = /cancel/i.test(errMsg || failureText(error))
    return { cancelled, text: cancelled ? '支付已取消' : errMsg || '支付失败，请重试' }
  }
}

/** Runs the payment to its end and opens the page that tells it. */
export async function payWithWeixin(online: OnlinePaymentOptions, payment: SettledPayment, params: WxPayParams) {
  const failure = await askWeixin(params)
  if (failure && !failure.cancelled) {
    void openPaymentResult({ ...payment, status: 'fail', failReason: failure.text })
    return 'fail'
  }
  const answer = await (failure ? online.queryOrder({ ...payment }).catch(() => undefined) : confirm(online, payment))
  const status = paymentStatus(answer)
  if (status === 'success') {
    const { successRedirect, replaceCurrentPage = false } = online
    void redirectPaymentSuccess(successRedirect, { ...payment, paidAt: getPaidAt(answer) }, replaceCurrentPage)
    return status
  }
  if (failure) {
    await online.onCancelOrder?.({ ...payment })
      .catch(error => console.warn('at services/payment/paymentFlow/weixin: 取消待支付订单失败', failureText(error)))
    void openPaymentResult({ ...payment, status: 'pending', failReason: failure.text })
    return 'pending'
  }
  const failReason = status === 'fail' ? getPayFailReason(answer) : '支付结果确认中，请稍后在订单中查看'
  void openPaymentResult({ ...payment, status, failReason })
  return status
}

/**
 * The money is on its way: asks until the order says so. A question that fails says nothing, and "failed" must not be
 * concluded from it.
 */
async function confirm({ queryOrder, pollInterval = 2000, pollTimeout = 8000 }: OnlinePaymentOptions, payment: SettledPayment) {
  showLoading('确认支付结果...')
  const deadline = Date.now() + pollTimeout
  let answer: PaymentAnswer
  for (;;) {
    answer = await queryOrder({ ...payment }).catch(() => answer)
    if (paymentStatus(answer) !== 'pending' || Date.now() + pollInterval > deadline) break
    await wait(pollInterval)
  }
  hideLoading()
  return answer
}
