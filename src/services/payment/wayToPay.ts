/** Opens the payment app or its page, and waits until the user is back. */
import { ApiError } from '@/api/failures'
import { closeModals, pageDialogs, toast } from '@/platform/dialogs'
import { awaitOtherApp, untilUserReturns } from '@/platform/lifecycle'
import { push, topPage } from '@/platform/pages'
import { mayOpenApp } from '@/platform/secondTap'
import { isWeixinMiniProgram } from '@/platform/system'
import { wait } from '@/platform/timers'
import { describeRefusal, isAllinpayLaunched, providerParams } from './allinpayPayment'
import type { CreatedPayment } from './createAnswer'
import { launchAllinpay } from './paymentChannels'
import { paymentPage } from './results'
import { cancelledText, payByWeixin } from './weixin'

/** The question closes if the order is paid on another phone meanwhile. */
function mayOpenAlipay(found: Promise<unknown>) {
  const isDue = () => true
  void found.then(() => closeModals(isDue))
  return mayOpenApp({ text: '将打开支付宝', isDue })
}

async function payInApp(method: string, params: object, found: Promise<unknown>) {
  const page = topPage()
  // The app asks before the time begins after which Alipay counts as missing.
  if (method === 'alipay' && !await mayOpenAlipay(found)) throw new ApiError({ msg: cancelledText })
  const isBack = untilUserReturns()
  await awaitOtherApp(launchAllinpay(method, providerParams(params))).catch((refusal) => {
    if (!isAllinpayLaunched(refusal)) throw new ApiError({ msg: describeRefusal(refusal) })
  })
  const hasLeft = await isBack
  // Browsers don't report that Alipay is missing. The payment stays open, because the browser may still be asking the user.
  if (!hasLeft && method === 'alipay' && topPage() === page) toast('支付宝没有打开，未安装的请先安装，或换其他支付方式')
}

async function payOnPage(url: string, title = '支付') {
  const { channel } = await push(`/${paymentPage}`, { url, title })
  await new Promise<void>(resolve => channel.on('left', resolve))
}

async function payInWeixin(params: NonNullable<CreatedPayment['wxPayParams']>, found: Promise<unknown>, onPaid: () => void) {
  const { showLoading } = pageDialogs()
  const { isPaid, failure } = await payByWeixin(params)
  if (failure) throw new ApiError({ msg: failure.text })
  if (isPaid) onPaid()
  const hideLoading = showLoading('确认支付结果...')
  await Promise.race([found, wait(8000)])
  hideLoading()
}

export type WayToPay = (found: Promise<unknown>, onPaid: () => void) => Promise<unknown>

export function findWayToPay({ wxPayParams, url, params }: CreatedPayment, method: string, title?: string): WayToPay | undefined {
  if (isWeixinMiniProgram && wxPayParams) return (found, onPaid) => payInWeixin(wxPayParams, found, onPaid)
  if (url) return () => payOnPage(url, title)
  return params && !isWeixinMiniProgram ? found => payInApp(method, params, found) : undefined
}
