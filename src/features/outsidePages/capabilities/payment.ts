import { requestData } from '@/api/request'
import { holdRestart } from '@/platform/lifecycle'
import { ALLINPAY_METHODS } from '@/services/payment/paymentChannels'
import { extractPaymentPayload, parsePaymentPayload } from '@/services/payment/paymentFlow'
import { firstText } from '@/services/payment/paymentFlow/answers'
import { getPaymentPasswordOverlay, type PaymentPasswordResult } from '@/services/payment/paymentPassword'
import { openAllinpayCashier } from '@/services/payment/unifiedPayment'
import { createBridgeError, toBridgeError } from '../protocol'
import type { BridgeCapability, BridgeContext, BridgeParams } from '../registry'

async function getTicket({ appId }: BridgeParams) {
  const id = String(appId ?? '').trim()
  if (!id) throw createBridgeError('INVALID_PARAMS', '缺少 appId')
  const ticket = await requestData<unknown>({ url: '/app/sso/getTicket', params: { appId: id } }).catch((failure) => {
    const { msg } = toBridgeError(failure)
    throw createBridgeError('INTERNAL', msg === '内部错误' ? 'SSO 换票失败' : msg)
  })
  if (typeof ticket !== 'string' || !ticket.trim()) throw createBridgeError('INTERNAL', '未获取到 ticket')
  return { ticket: ticket.trim(), appId: id }
}

const abort = ({ status }: PaymentPasswordResult, text: string) => createBridgeError(status === 'busy' ? 'BUSY' : 'CANCELLED', text)

async function verifyPassword({ amount }: BridgeParams, { addCleanup }: BridgeContext) {
  const overlay = getPaymentPasswordOverlay()
  if (!overlay) throw createBridgeError('INTERNAL', '当前页面暂不支持支付密码验证')
  addCleanup(overlay.close, 'document')
  const answer = await overlay.open({ amount: amount as string | undefined })
  if (answer.verified) return { verified: true }
  if (answer.passwordChanged) return { verified: false, passwordChanged: true }
  throw abort(answer, '已取消支付密码验证')
}

async function resetPassword() {
  const overlay = getPaymentPasswordOverlay()
  if (!overlay) throw createBridgeError('INTERNAL', '当前页面暂不支持重置支付密码')
  const answer = await overlay.reset()
  if (answer.passwordChanged) return { reset: true }
  throw abort(answer, '已取消支付密码重置')
}

/** What the provider wants: for the chosen method, for all of them, or out of the answer to the page's own order. */
function findPayment(params: BridgeParams, method: string) {
  const byMethod = Object(params.paymentParamsByMethod) as Record<string, unknown>
  return parsePaymentPayload(byMethod[method] ?? byMethod[method.toUpperCase()])
    ?? parsePaymentPayload(params.paymentParams)
    ?? parsePaymentPayload(extractPaymentPayload(params.orderResult ?? params))
}

async function payAllinpay(params: BridgeParams, { origin }: BridgeContext) {
  const { queryResult, pendingStorageKey, selectedMethod, payMethod, paymentMethods } = params
  const amount = Number(params.amount) || 0
  const outTradeNo = firstText(params.outTradeNo)
  if (amount <= 0 && !params.paymentParams && !params.paymentParamsByMethod) throw createBridgeError('INTERNAL', '缺少支付金额或支付参数')
  let launched = false

  const end = await holdRestart(openAllinpayCashier({
    amount,
    outTradeNo,
    title: firstText(params.title),
    subtitle: firstText(params.subtitle),
    entryChannel: firstText(params.entryChannel, 'bridge'),
    paymentMethods: Array.isArray(paymentMethods) && paymentMethods.length ? paymentMethods : ALLINPAY_METHODS,
    selectedMethod: firstText(selectedMethod, payMethod),
    // A page names its own payments, nothing else that the phone keeps.
    pendingStorageKey: `allinpay-cashier:bridge:${origin}:${firstText(pendingStorageKey, outTradeNo) || Date.now()}`,
    async createPayment({ method }) {
      if (method === 'balance') throw { msg: 'Bridge 通联收银台暂不支持余额支付，请使用 pay.verifyPassword' }
      const payment = findPayment(params, method)
      if (!payment) throw { msg: '缺少通联支付参数 paymentParams，请先由业务下单取得 payinfo' }
      launched = true
      return { ...payment, outTradeNo: firstText(outTradeNo, payment.reqsn, payment.outTradeNo) }
    },
    // Only the page's own server knows the order.
    queryPaymentResult: async record => Object(queryResult) === queryResult
      ? queryResult as object
      : { data: { outTradeNo: firstText(record.outTradeNo, outTradeNo), payStatus: 'PENDING', status: 'PENDING' } },
  }))

  if (end.type === 'paymentSuccess') {
    return { success: true, cancelled: false, outTradeNo: firstText(end.payload.outTradeNo, outTradeNo), payload: end.payload }
  }
  if (end.type === 'navigateFail') throw createBridgeError('INTERNAL', '支付失败')
  // The money may have been taken: the page asks its own server.
  throw createBridgeError('CANCELLED', launched ? '支付结果待确认' : '用户取消支付')
}

export const paymentCapabilities: BridgeCapability[] = [
  { method: 'sso.getTicket', level: 'trusted', single: true, unseen: true, handler: getTicket },
  { method: 'pay.verifyPassword', level: 'trusted', single: true, handler: verifyPassword },
  { method: 'pay.resetPassword', level: 'trusted', single: true, handler: resetPassword },
  { method: 'pay.allinpay', level: 'trusted', single: true, handler: payAllinpay },
]
