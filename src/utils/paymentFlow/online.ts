/** Pays an order online without the cashier: by WeChat's own payment, or on the provider's payment page. */
import { hideLoading, showLoading } from '@/platform/dialogs'
import { push } from '@/platform/pages'
import { isWeixinMiniProgram } from '@/platform/system'
import { weixinPay } from '@/platform/weixinPay'
import { wait } from '@/utils/wait'
import { failureText, getPaidAt, getPayFailReason, isPaymentFailed, isPaymentSuccess, type PaymentAnswer } from './answers'
import { normalizePayOrderResult, type WxPayParams } from './createAnswer'
import type { OnlinePaymentOptions } from './options'
import { DEFAULT_PENDING_KEY, isPending, keepPendingPayment, settlePendingPayment, type PendingPayment } from './pending'
import { homeAddress, openPaymentResult, redirectPaymentSuccess, type SettledPayment } from './results'

/**
 * With 'webview' a pending status only means that the payment page is open and a watcher still
 * asks. With 'wx-native' it means that the user cancelled or that the confirmation ran out of
 * time. The pending key is set only for 'webview', `cancelled` only after a cancelled WeChat
 * payment.
 */
export interface OnlinePayment {
  status: 'success' | 'fail' | 'pending'
  outTradeNo: string
  mode: 'instant' | 'wx-native' | 'webview'
  pendingKey?: string
  cancelled?: boolean
}

const paymentPage = '/pagesSub/pay/paymentWebview'
const unknownResult = '支付结果确认中，请稍后在订单中查看'

/** What an order's payment carries to its end. */
export function describePayment(online: OnlinePaymentOptions, outTradeNo: string, payChannel?: string): SettledPayment {
  const { resultActions = {} } = online
  return {
    scene: online.scene ?? 'generic',
    amount: online.amount ?? 0,
    outTradeNo,
    payChannel: payChannel ?? online.payChannel ?? 'WECHAT',
    primaryAction: resultActions.primaryAction,
    secondaryAction: resultActions.secondaryAction ?? homeAddress,
    retryAction: resultActions.retryAction,
    extra: online.extra ?? {},
  }
}

export async function startOnlinePayment(online: OnlinePaymentOptions): Promise<OnlinePayment> {
  const payChannelCode = online.payChannel ?? 'WECHAT'
  // In a mini-program the login comes first, so if it fails, no order is created.
  const answer = await online.createOrder(isWeixinMiniProgram
    ? { platform: 'mp-weixin', payChannelCode, code: await getLoginCode() }
    : { platform: 'app', payChannelCode })
  const order = normalizePayOrderResult(answer)
  // The caller's own order id wins over the number in the answer, and all later questions and
  // result pages use this one string.
  const outTradeNo = String(online.orderId ?? order.outTradeNo)
  const payment = describePayment(online, outTradeNo)

  // The order can be paid as soon as it is created. This test comes before the two ways to pay, so
  // a paid order doesn't ask for money again.
  if (isPaymentSuccess(answer)) {
    succeed(online, payment, answer)
    return { status: 'success', outTradeNo, mode: 'instant' }
  }
  if (order.wxPayParams) return { ...await payWithWeixin(online, payment, order.wxPayParams), outTradeNo, mode: 'wx-native' }
  if (order.payMode === 'webview') return payOnPaymentPage(online, payment, order.paymentUrl)
  throw { msg: '无法识别支付参数，请重试' }
}

const succeed = (online: OnlinePaymentOptions, payment: SettledPayment, answer: unknown) =>
  redirectPaymentSuccess(online.successRedirect, { ...payment, paidAt: getPaidAt(answer) }, online.replaceCurrentPage ?? false)

async function getLoginCode() {
  const { code } = await (await weixinPay()).login().catch(({ errMsg }) => {
    throw { msg: errMsg || '微信登录失败，请重试' }
  })
  if (!code) throw { msg: '微信登录失败，请重试' }
  return code
}

/** Rejects with `cancelled` when the user went back. */
export async function requestWxPayment(params: WxPayParams) {
  try {
    await (await weixinPay()).requestPayment(params)
  } catch (error) {
    const { errMsg, message, msg } = (error ?? {}) as Record<string, string | undefined>
    // A cancelled payment is known only by its text, in any case, such as "requestPayment:fail
    // cancel". Only the first non-empty one of the three texts is tested.
    if (/cancel/i.test(errMsg || message || msg || '')) throw { cancelled: true, msg: '支付已取消' }
    throw { msg: errMsg || '支付失败，请重试' }
  }
}

async function payWithWeixin(online: OnlinePaymentOptions, payment: SettledPayment, params: WxPayParams) {
  // The rejection becomes a value, because a cancelled payment still has to go on to the question
  // below. Undefined means that WeChat reported no failure, which the server must still confirm.
  const failure = await requestWxPayment(params).then(() => undefined, (error: { cancelled?: boolean, msg: string }) => error)
  if (failure && !failure.cancelled) {
    void openPaymentResult({ ...payment, status: 'fail', failReason: failure.msg })
    return { status: 'fail' as const }
  }
  // After a cancellation the interval 0 and the timeout 1 normally allow one question: asked at
  // 1000, the deadline is 1001, and an answer at 1080 that decides nothing ends as pending. No
  // loading message shows here.
  const { status, result } = failure
    ? await pollOrderStatus(online.queryOrder, payment, 0, 1)
    : await confirmPayment(online, payment)
  // The server's word counts more than the phone's: an order found paid is a success even if the
  // user seemed to cancel.
  if (status === 'success') {
    succeed(online, payment, result)
    return { status }
  }
  if (failure) {
    // The order is cancelled before the result page opens. If that fails, it is only logged, and
    // the user still gets the result page.
    await online.onCancelOrder?.({ ...payment }).catch(error => console.warn('at utils/paymentFlow: 取消待支付订单失败', failureText(error)))
    void openPaymentResult({ ...payment, status: 'pending', failReason: failure.msg })
    return { status: 'pending' as const, cancelled: true }
  }
  void openPaymentResult({ ...payment, status, failReason: status === 'fail' ? getPayFailReason(result) : unknownResult })
  return { status }
}

async function confirmPayment({ queryOrder, pollInterval, pollTimeout }: OnlinePaymentOptions, payment: SettledPayment) {
  showLoading('确认支付结果...')
  try {
    // If the options leave out the interval or the timeout, undefined is passed on and the
    // defaults of `pollOrderStatus` apply.
    return await pollOrderStatus(queryOrder, payment, pollInterval, pollTimeout)
  } finally {
    hideLoading()
  }
}

/** Asks until the order is paid or failed, or time is up. A question that gets no answer decides nothing. */
export async function pollOrderStatus(
  queryOrder: OnlinePaymentOptions['queryOrder'], payment: SettledPayment, interval = 2000, timeout = 8000,
): Promise<{ status: 'success' | 'fail' | 'pending', result: PaymentAnswer }> {
  const deadline = Date.now() + timeout
  let result: PaymentAnswer
  for (;;) {
    // A failed question keeps the previous answer, or undefined if there was none, and the loop
    // goes on.
    result = await queryOrder({ ...payment }).catch(() => result)
    if (isPaymentSuccess(result)) return { status: 'success', result }
    if (isPaymentFailed(result)) return { status: 'fail', result }
    // It stops when the next question would come at or after the deadline. With 2000 and 8000 and
    // immediate answers, it asks at 0, 2000, 4000 and 6000 ms and ends there, since 6000 + 2000
    // reaches 8000. A slow answer is not cut off, because the time is checked only after it.
    if (Date.now() + interval >= deadline) return { status: 'pending', result }
    await wait(interval)
  }
}

async function payOnPaymentPage(online: OnlinePaymentOptions, payment: SettledPayment, url: string): Promise<OnlinePayment> {
  const { pendingKey = DEFAULT_PENDING_KEY, replaceCurrentPage = false, webviewTitle = '支付' } = online
  const record = keepPendingPayment(pendingKey, { ...payment, replaceCurrentPage })
  await push(paymentPage, { url, title: webviewTitle })
  // Not awaited: the caller gets 'pending' as soon as the page is open, and the watcher shows the
  // result later.
  void watchPaymentPage(online, pendingKey, record)
  return { status: 'pending', outTradeNo: payment.outTradeNo, mode: 'webview', pendingKey }
}

/** Asks behind the payment page, until somebody has settled the payment or its time is up. */
async function watchPaymentPage(online: OnlinePaymentOptions, key: string, record: PendingPayment) {
  // The record is checked after each wait, so no question is sent for a payment that was settled
  // during those 3 seconds.
  for (await wait(3000); isPending(key, record); await wait(3000)) {
    try {
      const answer = await online.queryOrder({ ...record })
      if (isPaymentSuccess(answer)) {
        // While the question was under way, somebody else may have settled the payment. Only the
        // one for whom `settlePendingPayment` returns true opens a result, so the user doesn't see
        // two.
        if (settlePendingPayment(key, record)) succeed(online, record, answer)
      } else if (isPaymentFailed(answer) && settlePendingPayment(key, record)) {
        void openPaymentResult({ ...record, status: 'fail', failReason: getPayFailReason(answer) })
      }
    } catch (error) {
      console.warn('at utils/paymentFlow: webview 收银台轮询查单失败', failureText(error))
    }
  }
}
