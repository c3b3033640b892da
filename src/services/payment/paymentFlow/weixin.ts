/** WeChat's own payment, in the mini-program. */
import { hideLoading, showLoading } from '@/platform/dialogs'
import { wait } from '@/platform/timers'
import { weixinPay } from '@/platform/weixinPay'
import { failureText } from './answers'
import { askPayment, type News } from './asking'
import type { WxPayParams } from './createAnswer'
import { giveUp } from './giveUp'
import type { OnlinePaymentOptions } from './options'
import { clearPendingPayment, DEFAULT_PENDING_KEY, keepPendingPayment } from './pending'
import { openPaymentResult, type SettledPayment } from './results'
import { settle } from './settle'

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

/** Runs the payment to its end and opens the page that tells it. One whose end nobody knows stays open. */
export async function payWithWeixin(online: OnlinePaymentOptions, payment: SettledPayment, params: WxPayParams) {
  const { pendingKey = DEFAULT_PENDING_KEY, replaceCurrentPage = false, successRedirect } = online
  const pending = keepPendingPayment(pendingKey, { ...payment, replaceCurrentPage, openedAt: Date.now() })
  const failure = await askWeixin(params)
  if (failure && !failure.cancelled) {
    clearPendingPayment(pendingKey)
    void openPaymentResult({ ...payment, status: 'fail', failReason: failure.text })
    return 'fail'
  }
  const { status, answer } = await (failure ? askPayment(() => online.queryOrder({ ...payment })) : confirm(online, payment))
  if (status === 'success' || status === 'fail') return settle(pendingKey, pending, answer, successRedirect)
  if (!failure) {
    void openPaymentResult({ ...payment, status: 'pending', failReason: '支付结果确认中，请稍后在订单中查看' })
    return 'pending'
  }
  const end = await giveUp(online, pending)
  if (end.status === 'success') return settle(pendingKey, pending, end.answer, successRedirect)
  // WeChat itself says that nobody has paid.
  clearPendingPayment(pendingKey)
  void openPaymentResult({ ...payment, status: 'cancel' })
  return 'pending'
}

/** The money is on its way: asks until the order says so. A question that fails says nothing. */
async function confirm({ queryOrder, pollInterval = 2000, pollTimeout = 8000 }: OnlinePaymentOptions, payment: SettledPayment) {
  showLoading('确认支付结果...')
  const deadline = Date.now() + pollTimeout
  let news: News
  for (;;) {
    news = await askPayment(() => queryOrder({ ...payment }))
    if (['success', 'fail'].includes(news.status) || Date.now() + pollInterval > deadline) break
    await wait(pollInterval)
  }
  hideLoading()
  return news
}
