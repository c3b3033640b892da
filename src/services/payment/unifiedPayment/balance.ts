import { isUnanswered } from '@/api/request'
import {
  clearPendingPayment, closedReason, describePayment, failureText, getPayFailReason, isPaymentSuccess, type OnlinePaymentOptions,
} from '@/services/payment/paymentFlow'
import { firstText } from '@/services/payment/paymentFlow/answers'
import { askPayment } from '@/services/payment/paymentFlow/asking'
import { findOpenPayment, keepPendingPayment, putBack, underway } from '@/services/payment/paymentFlow/pending'
import type { PaymentRequest } from './types'

/** Nobody knows whether the money was taken, and there is no order to ask for. */
export interface UnknownPayment {
  unknown: true
  msg: string
}

/** Keeps a payment before the server hears of it. Without anything to ask by, that is of no use. */
export async function keepOpen(online: OnlinePaymentOptions, payChannel: string) {
  const { orderId, listOrders, pendingKey = '', replaceCurrentPage } = online
  if (!orderId && !listOrders) return undefined
  const payment = describePayment(online, firstText(orderId), payChannel)
  const before = orderId ? undefined : await listOrders!(payment)
  return keepPendingPayment(pendingKey, { ...payment, replaceCurrentPage, before })
}

/**
 * The server takes the money before it answers. So the payment is kept as open first: who hears no answer, or starts the
 * app anew, still learns how it ended. It stays open until its order has told.
 */
export async function payFromBalance(
  { payBalance, payOnline, amount }: PaymentRequest, selection: { payChannel: number, channelCode: string },
) {
  if (!payBalance) throw new Error('缺少 payBalance 回调')
  const { pendingKey = '', orderId } = payOnline ?? {}
  /** Somebody may still pay it in a payment app. */
  const before = findOpenPayment(pendingKey, orderId)
  const kept = payOnline && await keepOpen({ ...payOnline, amount }, 'BALANCE')
  underway.add(pendingKey)
  try {
    const answer = await payBalance(selection)
    if (isPaymentSuccess(answer)) return answer
    throw { msg: getPayFailReason(answer, '余额支付失败') }
  } catch (error) {
    if (!isUnanswered(error)) return await unlessPaid(error, payOnline, () => putBack(pendingKey, before))
    if (kept) throw error
    throw { unknown: true, msg: '请先在订单中查看结果，以免重复支付' } satisfies UnknownPayment
  } finally {
    underway.delete(pendingKey)
  }
}

/** Nobody can pay the order any more, not by another way either. */
export interface ClosedOrder {
  closed: true
  msg: string
}

/**
 * A refusal may come because the order was paid or given up, perhaps on another phone: only the order itself tells.
 */
export async function unlessPaid(error: unknown, online?: OnlinePaymentOptions, endTry = () => {}) {
  // What became of a new order whose number never came is found out by itself.
  if (!online || (!online.orderId && isUnanswered(error))) throw error
  const { orderId, queryOrder, querySubject, pendingKey } = online
  const payment = describePayment(online, firstText(orderId))
  const { status, answer } = await askPayment(async () => orderId ? queryOrder({ ...payment }) : querySubject?.(payment))
  if (status === 'success') return answer!
  if (status === 'fail') clearPendingPayment(pendingKey, orderId)
  else if (status === 'pending') endTry()
  const closed = closedReason(answer)
  throw closed ? { closed: true, msg: isUnanswered(error) ? closed : failureText(error) } satisfies ClosedOrder : error
}
