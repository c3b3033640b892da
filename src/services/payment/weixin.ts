/** Pays in the WeChat mini-program. */
import { ApiError } from '@/api/failures'
import { weixinPay } from '@/platform/weixinPay'
import { failureText } from './answers'
import type { WxPayParams } from './createAnswer'

export async function getLoginCode() {
  const failed = '微信登录失败，请重试'
  // This catch covers a rejected login only; if `weixinPay` itself can't be had, that error passes
  // through unchanged.
  const { code } = await (await weixinPay()).login().catch(({ errMsg }) => { throw new ApiError({ msg: errMsg || failed }) })
  if (!code) throw new ApiError({ msg: failed })
  return code
}

export const cancelledText = '支付已取消'
/**
 * Finds the word anywhere and in any case, so `requestPayment:fail cancel` is a cancellation.
 */
export const isCancellation = (reason = '') => /cancel/i.test(reason)
export const describeWeixinFailure = (reason = '') => isCancellation(reason) ? cancelledText : reason || '支付失败，请重试'

/**
 * Reports a failure in its result instead of throwing, so the caller decides what a cancellation
 * means. Errors without an `errMsg` get their text from `failureText`.
 */
export async function payByWeixin(params: WxPayParams): Promise<{ isPaid: boolean, failure?: { isCancelled: boolean, text: string } }> {
  try {
    return { isPaid: await (await weixinPay()).requestPayment(params) }
  } catch (error) {
    const { errMsg = '' } = error as { errMsg?: string }
    const reason = errMsg || failureText(error)
    return { isPaid: false, failure: { isCancelled: isCancellation(reason), text: describeWeixinFailure(reason) } }
  }
}
