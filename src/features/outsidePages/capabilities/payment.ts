/*
 * Gives trusted sites SSO tickets, payment password checks and the Allinpay cashier. The password
 * functions open an overlay and translate its answer. For a payment, the page supplies parameters
 * from an order it has already placed; `payAllinpay` wraps them in a till, shows the cashier and
 * reads the result from the till once the cashier ends. Cancelled and unfinished steps are thrown
 * as errors, not returned.
 */
import { ApiError } from '@/api/failures'
import { requestData } from '@/api/request'
import { blockRestart } from '@/platform/lifecycle'
import { now } from '@/platform/now'
import { firstText, readProviderState } from '@/services/payment/answers'
import { openAllinpayCashier } from '@/services/payment/cashier'
import { parsePaymentPayload, readPayment } from '@/services/payment/createAnswer'
import { forgetPayments } from '@/services/payment/ledger'
import { ALLINPAY_METHODS } from '@/services/payment/paymentChannels'
import { getPaymentPasswordOverlay, type PaymentPasswordResult } from '@/services/payment/paymentPassword'
import { openTill } from '@/services/payment/till'
import { createBridgeError, toBridgeError } from '../protocol'
import type { BridgeCapability, BridgeContext, BridgeParams } from '../registry'

async function getTicket({ appId }: BridgeParams) {
  const id = String(appId ?? '').trim()
  if (!id) throw createBridgeError('INVALID_PARAMS', '缺少 appId')
  const ticket = await requestData<string | object>({ url: '/app/sso/getTicket', params: { appId: id } }).catch((failure) => {
    const { msg } = toBridgeError(failure)
    throw createBridgeError('INTERNAL', msg === '内部错误' ? 'SSO 换票失败' : msg)
  })
  // A blank string or an object counts as a missing ticket, so the page never receives an empty
  // one as a success.
  if (typeof ticket !== 'string' || !ticket.trim()) throw createBridgeError('INTERNAL', '未获取到 ticket')
  return { ticket: ticket.trim(), appId: id }
}

/**
 * 'busy' is kept apart so the page can tell an overlay in use from a user who gave up. Other
 * statuses count as cancelled.
 */
const toPasswordError = ({ status }: PaymentPasswordResult, text: string) =>
  createBridgeError(status === 'busy' ? 'BUSY' : 'CANCELLED', text)

async function verifyPassword({ amount }: BridgeParams, { addCleanup }: BridgeContext) {
  const overlay = getPaymentPasswordOverlay()
  if (!overlay) throw createBridgeError('INTERNAL', '当前页面暂不支持支付密码验证')
  // The cleanup is registered before the overlay opens, because the page's document may go away
  // while the user is still typing.
  addCleanup(overlay.close, 'document')
  const answer = await overlay.open({ amount: amount as string | undefined })
  if (answer.verified) return { verified: true }
  // A changed password is no proof for this payment, so `verified` stays false. It is returned as
  // an answer because the user didn't cancel.
  if (answer.passwordChanged) return { verified: false, passwordChanged: true }
  throw toPasswordError(answer, '已取消支付密码验证')
}

async function resetPassword() {
  const overlay = getPaymentPasswordOverlay()
  if (!overlay) throw createBridgeError('INTERNAL', '当前页面暂不支持重置支付密码')
  const answer = await overlay.reset()
  if (answer.passwordChanged) return { reset: true }
  throw toPasswordError(answer, '已取消支付密码重置')
}

function findPayment(params: BridgeParams, method: string) {
  // `Object` turns a missing value into an empty object, so the lookups below give undefined
  // instead of throwing.
  const byMethod = Object(params.paymentParamsByMethod) as Record<string, unknown>
  // Parameters for the chosen method come first, under the name as given and then in capitals.
  // Next come the shared `paymentParams`, and last whatever can be read from the order result or
  // from the call itself.
  return parsePaymentPayload(byMethod[method] ?? byMethod[method.toUpperCase()])
    ?? parsePaymentPayload(params.paymentParams)
    ?? readPayment(params.orderResult ?? params).params
}

async function payAllinpay(params: BridgeParams, { origin }: BridgeContext) {
  const { queryResult, pendingStorageKey, selectedMethod, payMethod, paymentMethods } = params
  const amount = Number(params.amount) || 0
  const outTradeNo = firstText(params.outTradeNo)
  // A missing or invalid amount has become 0 by now. That is accepted if the page sent payment
  // parameters, since these can be enough to pay.
  if (amount <= 0 && !params.paymentParams && !params.paymentParamsByMethod) throw createBridgeError('INTERNAL', '缺少支付金额或支付参数')
  // `thing` contains the page's origin, so that no site can use the payments of another site.
  const thing = `bridge:${origin}:${firstText(pendingStorageKey, outTradeNo) || now()}:`
  // Remembers whether payment parameters were ever handed to the cashier, which decides the error
  // text at the end.
  let launched = false

  const till = openTill({
    thing,
    amount,
    staysOpen: true,
    afterPaymentText: '已支付的请返回上一页查看结果，未支付的可重新支付',
    needsNoCode: true,
    balanceRefusal: 'Bridge 通联收银台暂不支持余额支付，请使用 pay.verifyPassword',
    // No order is created on a server here. The function wraps the page's own parameters in the
    // shape of a successful order response, which the till expects.
    async createOrder({ payChannelCode }) {
      const paymentUrl = findPayment(params, payChannelCode.toLowerCase())
      if (!paymentUrl) throw new ApiError({ msg: '缺少通联支付参数 paymentParams，请先由业务下单取得 payinfo' })
      launched = true
      return { code: 200, msg: '', data: { outTradeNo, paymentUrl } }
    },
  }, { queryOrder: async () => readProviderState(Object(queryResult)) })
  // `blockRestart` gets the promise of the whole cashier visit, and `till.paid` is read only after
  // that has settled.
  await blockRestart(openAllinpayCashier(till, {
    amount,
    title: firstText(params.title),
    subtitle: firstText(params.subtitle),
    methods: Array.isArray(paymentMethods) && paymentMethods.length ? paymentMethods : ALLINPAY_METHODS,
    selected: firstText(selectedMethod, payMethod),
  }))
  const { paid } = till
  // The records are dropped before the result is checked, so they also go when the user didn't
  // pay.
  forgetPayments(thing)
  // Once a payment was launched, a missing result doesn't prove that no money moved, so the text
  // says the result is pending. Without a launch it says the user cancelled.
  if (!paid) throw createBridgeError('CANCELLED', launched ? '支付结果待确认' : '用户取消支付')
  const { number, payChannel = '' } = paid
  // The till's values come after the spread, so they replace fields of the same name in the page's
  // `queryResult`.
  const payload = { ...Object(queryResult) as object, outTradeNo: number, channelCode: payChannel, paymentMethod: payChannel.toLowerCase() }
  return { success: true, cancelled: false, outTradeNo: number, payload }
}

export const paymentCapabilities: BridgeCapability[] = [
  { method: 'sso.getTicket', level: 'trusted', single: true, evenCovered: true, handler: getTicket },
  { method: 'pay.verifyPassword', level: 'trusted', single: true, handler: verifyPassword },
  { method: 'pay.resetPassword', level: 'trusted', single: true, handler: resetPassword },
  { method: 'pay.allinpay', level: 'trusted', single: true, handler: payAllinpay },
]
