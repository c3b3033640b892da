/** Pays a request in the cashier, which is where the app takes every amount above zero. */
import { isUnanswered } from '@/api/request'
import { toast } from '@/platform/dialogs'
import { ALLINPAY_METHODS, RECHARGE_ALLINPAY_METHODS, toAllinpayChannelCode } from '@/services/payment/paymentChannels'
import {
  clearPendingPayment, closedReason, describePayment, extractPaymentPayload, getPaidAt, getPayFailReason, getPendingPayment,
  isPaymentSuccess, parsePaymentPayload, paymentStatus, payState, redirectPaymentSuccess, type OnlinePaymentOptions, type SettledPayment,
} from '@/services/payment/paymentFlow'
import { firstText, readAnswer } from '@/services/payment/paymentFlow/answers'
import { giveUp } from '@/services/payment/paymentFlow/giveUp'
import { keepPendingPayment } from '@/services/payment/paymentFlow/pending'
import { verifyPaymentPassword } from '@/services/payment/paymentPassword'
import { keepOpen, payFromBalance, unlessPaid, type UnknownPayment } from './balance'
import { openAllinpayCashier, type CashierSuccess } from './cashier'
import { settleEarlier } from './settleEarlier'
import type { PaymentOutcome, PaymentRequest } from './types'

type CashierRequest = PaymentRequest & { payOnline: OnlinePaymentOptions }

export async function payWithAllinpayCashier(request: CashierRequest, amount: number): Promise<PaymentOutcome> {
  const online = { ...request.payOnline, amount }
  const scene = request.scene ?? online.scene
  const { pendingKey = '', orderId } = online
  let isLeft = false
  const end = await openAllinpayCashier({
    amount,
    title: request.title || online.webviewTitle,
    subtitle: request.subtitle,
    entryChannel: scene,
    paymentMethods: methodsOf(request),
    selectedMethod: request.onlineChannelCode?.toLowerCase(),
    outTradeNo: firstText(orderId),
    pendingStorageKey: pendingKey,
    context: { ...describePayment(online, ''), replaceCurrentPage: online.replaceCurrentPage },
    createPayment: ({ method }) =>
      method === 'balance' ? payAfterPassword(request, amount, pendingKey) : createPayment(online, method, () => isLeft),
    // Judged as everywhere on the road of an order, so that the cashier and a recovery can't disagree.
    queryPaymentResult: async (payment) => {
      const answer = await online.queryOrder(payment)
      const state = payState(paymentStatus(answer), payment.outTradeNo || readAnswer(answer).outTradeNo)
      return { ...state, paidAt: getPaidAt(answer), closed: closedReason(answer) }
    },
    timeLeft: request.timeLeft,
    onSuccess: ({ outTradeNo, channelCode, ...paid }) => leadOn(online, outTradeNo, channelCode, getPaidAt(paid)),
  })

  isLeft = true
  if (end.type === 'paymentSuccess') return succeed(end.payload)
  if (end.type === 'navigateFail') {
    toast('支付页面打开失败，请重试')
    return { status: 'fail', payChannel: 1, mode: 'allinpay' }
  }
  if (end.payload.closed) throw { msg: end.payload.closed }
  // An order that is only being made can't have been paid: it goes by itself.
  if (making.has(pendingKey)) clearPendingPayment(pendingKey)
  // Who leaves may have paid all the same.
  return await settleEarlier(online) ?? { status: end.payload.unknown ? 'pending' : 'cancel', payChannel: 1, mode: 'allinpay' }
}

function methodsOf({ payOnline, paymentMethods, scene, channels, payBalance }: CashierRequest) {
  const isRecharge = (scene ?? payOnline.scene) === 'recharge'
  const methods = [payOnline.paymentMethods, paymentMethods].find(list => list?.length)
    ?? (isRecharge ? RECHARGE_ALLINPAY_METHODS : ALLINPAY_METHODS)
  return channels?.balance && payBalance ? [...new Set([...methods, 'balance'])] : methods
}

/** A password just set or reset proves nothing yet, so the keypad comes again. */
async function provePassword(amount: number) {
  let proof
  do proof = await verifyPaymentPassword({ amount })
  while (proof.passwordChanged)
  return proof.verified
}

/** Orders that come with their payment, while the server is making them. */
const making = new Map<string, Promise<unknown>>()

/**
 * Such an order could be paid beside the one of an earlier try, and keeps its coupon. One that the service doesn't give up
 * may have been paid by now: that is answered, and as long as nobody knows, no other one is made.
 */
async function giveUpEarlier(online: OnlinePaymentOptions, pendingKey: string) {
  await making.get(pendingKey)?.catch(() => {})
  const earlier = online.orderId === undefined && getPendingPayment(pendingKey)
  if (!earlier) return undefined
  const end = await giveUp(online, earlier)
  if (end.status === 'success') return end.answer!
  if (online.onCancelOrder && ['pending', 'unknown'].includes(end.status)) {
    throw { unknown: true, msg: '上一笔支付还没有结果，请稍后查看' } satisfies UnknownPayment
  }
  clearPendingPayment(pendingKey)
}

async function payAfterPassword(request: CashierRequest, amount: number, pendingKey: string) {
  if (!await provePassword(amount)) throw { cancelled: true, msg: '已取消支付' }
  const earlier = await giveUpEarlier(request.payOnline, pendingKey)
  if (earlier) return paidOrder(request.payOnline, earlier)
  return paidOrder(request.payOnline, await payFromBalance(request, { payChannel: 2, channelCode: 'BALANCE' }), 'BALANCE')
}

/** Makes an order that comes with its payment. When nobody waits for it any more, it is given up. */
async function makeOrder(online: OnlinePaymentOptions, payChannelCode: string, isLeft: () => boolean) {
  const { pendingKey = '', onCancelOrder, replaceCurrentPage } = online
  const earlier = await giveUpEarlier(online, pendingKey)
  if (earlier) return earlier
  const kept = await keepOpen(online, payChannelCode)
  const dropOrder = (order: SettledPayment) => void onCancelOrder?.({ ...order }).catch(() => {})
  const made = online.createOrder({ platform: 'app', payChannelCode })
  making.set(pendingKey, made)
  try {
    const answer = await made
    const order = describePayment(online, orderNumber(online, answer), payChannelCode)
    if (isLeft()) dropOrder(order)
    else if (order.outTradeNo) keepPendingPayment(pendingKey, { ...order, replaceCurrentPage })
    return answer
  } catch (error) {
    if (!isUnanswered(error)) clearPendingPayment(pendingKey)
    else if (isLeft() && kept) dropOrder(kept)
    throw error
  } finally {
    making.delete(pendingKey)
  }
}

async function createPayment(online: OnlinePaymentOptions, method: string, isLeft: () => boolean) {
  const payChannelCode = toAllinpayChannelCode(method)
  if (!payChannelCode) throw { msg: '不支持的支付方式' }
  const answer = await (online.orderId === undefined
    ? makeOrder(online, payChannelCode, isLeft)
    : online.createOrder({ platform: 'app', payChannelCode })).catch(error => unlessPaid(error, online))
  if (isPaymentSuccess(answer)) return paidOrder(online, answer)
  const params = parsePaymentPayload(extractPaymentPayload(answer))
  if (!params) throw { msg: getPayFailReason(answer, '未获取到有效的通联支付参数') }
  return { ...params, outTradeNo: orderNumber(online, answer) || firstText(params.reqsn, params.outTradeNo) }
}

function orderNumber({ orderId }: OnlinePaymentOptions, answer: object) {
  const { outTradeNo, tradeNo, orderNo, orderCode } = readAnswer(answer)
  return firstText(orderId, outTradeNo, tradeNo, orderNo, orderCode)
}

const paidOrder = (online: OnlinePaymentOptions, answer: object, payRoute?: string) =>
  ({ ...readAnswer(answer), ...(payRoute && { payRoute }), outTradeNo: orderNumber(online, answer), paid: true })

function succeed({ outTradeNo, channelCode, payRoute }: CashierSuccess): PaymentOutcome {
  const settledAtOnce = ['BALANCE', 'ZERO'].includes(firstText(payRoute, channelCode).toUpperCase())
  const way = settledAtOnce ? { payChannel: 2, mode: 'instant' } as const : { payChannel: 1, mode: 'allinpay' } as const
  return { status: 'success', channelCode, outTradeNo, ...way }
}

/** From the paying page to that of the success. */
export const leadOn = (online: Partial<OnlinePaymentOptions>, outTradeNo: string, channelCode: string, paidAt?: string) =>
  redirectPaymentSuccess(online.successRedirect, { ...describePayment(online, outTradeNo, channelCode), paidAt }, online.replaceCurrentPage)
