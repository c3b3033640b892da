/**
 * The one entry through which features take money: `unifiedPay` runs a payment to its end and tells the user how it
 * ended. The order exists on the server before; the request's callbacks pay it and ask for it.
 */
import { hideLoading, showLoading, toast } from '@/platform/dialogs'
import { holdRestart } from '@/platform/lifecycle'
import { topPage } from '@/platform/pages'
import { isWeixinMiniProgram } from '@/platform/system'
import { PAYMENT_SCENES, resolveOnlineChannelCode, type PaymentScenePreset } from '@/services/payment/paymentChannels'
import { failureText, startOnlinePayment } from '@/services/payment/paymentFlow'
import { firstText, readAnswer } from '@/services/payment/paymentFlow/answers'
import { findOpenPayment, tellEnd } from '@/services/payment/paymentFlow/pending'
import { firstGiven } from '@/utils/shapes'
import { payFromBalance, unlessPaid } from './balance'
import { leadOn, payWithAllinpayCashier } from './payWithCashier'
import { settleEarlier } from './settleEarlier'
import type { PaymentOutcome, PaymentPopup, PaymentPopupRef, PaymentRequest, PaymentSelection } from './types'

export { openAllinpayCashier, type CashierOptions } from './cashier'
export { fetchWalletBalance } from './walletBalance'
export type * from './types'

function resolvePaymentPopup(popup: PaymentPopupRef): PaymentPopup | undefined {
  if (!popup) return undefined
  return 'value' in popup ? popup.value ?? undefined : popup as PaymentPopup
}

function openPopup(popup: PaymentPopupRef, options: Parameters<PaymentPopup['open']>[0]) {
  const mounted = resolvePaymentPopup(popup)
  if (!mounted) throw new Error('统一支付弹窗未挂载，请添加 <unified-payment-popup ref="unifiedPaymentPopupRef" />')
  return mounted.open(options)
}

function withPreset(request: PaymentRequest): PaymentRequest {
  const { scene, channels, payOnline } = request
  const preset: Partial<PaymentScenePreset> = scene ? PAYMENT_SCENES[scene] : {}
  const { pendingKey = `allinpay-cashier:${scene ?? payOnline?.scene ?? 'order'}:${payOnline?.orderId ?? Date.now()}` } = payOnline ?? {}
  return { ...preset, ...request, channels: { ...preset.channels, ...channels }, payOnline: payOnline && { ...payOnline, pendingKey } }
}

/** Runs a payment, or tells the user why it failed; answers its outcome in both cases. */
async function attempt(pay: () => Promise<PaymentOutcome>, failed: Partial<PaymentOutcome>): Promise<PaymentOutcome> {
  try {
    return await pay()
  } catch (error) {
    if ((error as { cancelled?: boolean }).cancelled) return { ...failed, status: 'cancel' }
    toast(failureText(error))
    return { ...failed, status: 'fail' }
  }
}

/** The outcome is for what the page does next; the user has been told, and a success has led on. */
export async function unifiedPay(popup: PaymentPopupRef, request: PaymentRequest) {
  const outcome = await holdRestart(pay(popup, request))
  if (outcome.status === 'cancel') toast('已取消支付')
  return outcome
}

async function pay(popup: PaymentPopupRef, given: PaymentRequest): Promise<PaymentOutcome> {
  const request = withPreset(given)
  const amount = Number(request.amount) || 0
  const { onZeroAmount, payNothing, payOnline } = request

  const earlier = await settleEarlier(payOnline)
  if (earlier) return earlier

  // What has no price isn't free.
  if (Number(firstGiven(request.amount)) <= 0 && (payNothing || onZeroAmount)) {
    if (!request.skipChannelSelect) {
      const proof = await openPopup(popup, {
        ...request, amount, passwordOnly: true, subtitle: given.subtitle || '请输入支付密码完成验证',
      })
      if (!proof?.passwordVerified) return { status: 'cancel' }
    }
    if (payNothing) {
      const proven = { payChannel: 2, channelCode: 'BALANCE', passwordVerified: true } as const
      return payAtOnce(proven, { ...request, payBalance: payNothing }, amount)
    }
    return attempt(async () => {
      await onZeroAmount!()
      return { status: 'success', payChannel: 2, mode: 'instant' }
    }, { payChannel: 2 })
  }

  if (request.chosenChannelCode) return payOnlineAs(request.chosenChannelCode, request, amount)

  if (!isWeixinMiniProgram && payOnline && payOnline.useAllinpayCashier !== false) {
    return attempt(() => payWithAllinpayCashier({ ...request, payOnline }, amount), { payChannel: 1 })
  }

  const onlineChannelCode = resolveOnlineChannelCode(request)
  const selection = await openPopup(popup, { ...request, amount, onlineChannelCode })
  if (!selection) return { status: 'cancel' }
  return selection.payChannel === 1
    ? payOnlineAs(selection.channelCode || onlineChannelCode, request, amount)
    : payAtOnce(selection, request, amount)
}

/** From the balance or with points. */
async function payAtOnce(selection: Omit<PaymentSelection, 'name'>, request: PaymentRequest, amount: number) {
  const { payChannel, channelCode, passwordVerified } = selection
  if (!passwordVerified) return { status: 'cancel' } as const
  const { payOnline } = request
  const page = topPage()
  return attempt(async () => {
    try {
      showLoading('支付中...')
      const answer = await payFromBalance(request, { payChannel, channelCode }).finally(hideLoading)
      const { outTradeNo, orderCode, orderNo } = readAnswer(answer)
      const number = firstText(outTradeNo, orderCode, orderNo, payOnline?.orderId)
      const { pendingKey = '' } = payOnline ?? {}
      // Who has gone on isn't called away, and hears of it on the way back.
      if (topPage() === page) {
        const record = findOpenPayment(pendingKey, payOnline?.orderId)
        tellEnd(pendingKey, record, () => leadOn({ ...payOnline, amount }, number, channelCode))
      }
      return { status: 'success', payChannel, channelCode, mode: 'instant', outTradeNo: number }
    } catch (error) {
      if (topPage() !== page) return { status: 'pending' }
      const paid = await settleEarlier(payOnline)
      if (paid) return paid
      throw error
    }
  }, { payChannel, channelCode })
}

async function payOnlineAs(channelCode: string, { payOnline }: PaymentRequest, amount: number) {
  if (!payOnline) throw new Error('缺少 payOnline 配置')
  return attempt(async () => {
    const createOrder: typeof payOnline.createOrder = request =>
      payOnline.createOrder(request).catch(async error => ({ code: 200, msg: '', data: readAnswer(await unlessPaid(error, payOnline)) }))
    const { status, mode, outTradeNo } = await startOnlinePayment({ ...payOnline, createOrder, amount, payChannel: channelCode })
    return { status, payChannel: 1, channelCode, mode, outTradeNo }
  }, { payChannel: 1, channelCode })
}
