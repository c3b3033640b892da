/** Reads what a server says of a payment. An answer counts by its `data`, or by itself when it has none. */
import { asItCame } from '@/utils/answer'
import { asRecord, firstGiven } from '@/utils/shapes'

type Fields = Record<string, unknown>

/** Any reply about a payment: an `ApiResult`, its data, or nothing. */
export type PaymentAnswer = object | null | undefined | void

/** What the functions that ask for an order's payment answer. */
export interface OrderPayState {
  outTradeNo: string
  paid: boolean
  /** "3" paid, "2" failed, "1" pending. */
  payStatus: string
  status: 'success' | 'fail' | 'pending'
  /** Why nobody can pay the order any more, not even by another try. */
  closed?: string
}

export function readAnswer(answer: unknown) {
  const whole = asRecord<Fields>(answer)
  // A text is what to pay with: the fields around it speak of the call, not of the payment.
  const fields = whole.data ? asRecord<Fields>(whole.data) : whole
  // It may hold any word for how the payment stands. Read as a yes or no, "PENDING" would be a yes.
  const { success } = asItCame(fields)
  return success === undefined ? fields : { ...fields, success }
}

export const firstText = (...values: unknown[]) => String(firstGiven(...values) ?? '')

/** What our servers and the provider call it, in capitals. */
const paidWords = ['TRUE', 'SUCCESS', 'PAID', 'BALANCE', 'ZERO', '3', '00']
const failedWords = ['FALSE', 'FAIL', 'FAILED', 'CANCEL', 'CANCELLED', '2', '0']
const pendingWords = ['PENDING', 'WAITING']
const says = (words: string[], ...states: unknown[]) => states.some(state => words.includes(String(state ?? '').toUpperCase()))

export function isPaymentSuccess(answer: unknown) {
  const { paid, success, status, payStatus, paymentStatus, tradeStatus, trxStatus, payRoute } = readAnswer(answer)
  if (says(paidWords, paid, status, payStatus, paymentStatus, tradeStatus, trxStatus, payRoute)) return true
  // It may only mean that the question was answered: a field that tells the payment's own state counts for more.
  const told = firstText(paid, payStatus, paymentStatus, tradeStatus, trxStatus) || says([...failedWords, ...pendingWords], status)
  return says(paidWords, success) && !told
}

/** Asked after `isPaymentSuccess`. */
export function isPaymentFailed(answer: unknown) {
  const fields = readAnswer(answer)
  const { success, status = (answer as Fields | null)?.status, payStatus, paymentStatus, tradeStatus, trxStatus } = fields
  if (says(pendingWords, status) || String(payStatus) === '1') return false
  return says(failedWords, success, status, payStatus, paymentStatus, tradeStatus, trxStatus)
}

export const paymentStatus = (answer: unknown): OrderPayState['status'] =>
  isPaymentSuccess(answer) ? 'success' : isPaymentFailed(answer) ? 'fail' : 'pending'

/** The message of a reply that was no refusal speaks of the call ("操作成功"), not of the payment. */
const messageOf = ({ code, message, msg }: Fields) => code === 200 ? '' : firstText(message, msg)

export function getPayFailReason(answer: unknown, otherwise = '支付失败，请重试') {
  const fields = readAnswer(answer)
  return firstText(fields.failReason, fields.payStatusName, messageOf(fields), messageOf((answer ?? {}) as Fields), otherwise)
}

export function getPaidAt(answer: unknown) {
  const { paidAt, payTime, paymentTime } = readAnswer(answer)
  return firstText(paidAt, payTime, paymentTime)
}

/** What went wrong, as the user may read it. */
export function failureText(error: unknown, otherwise = '支付失败，请重试') {
  const { msg, message } = (error ?? {}) as Fields
  return firstText(msg, message, otherwise)
}

export const payState = (status: OrderPayState['status'], outTradeNo: unknown): OrderPayState => ({
  outTradeNo: firstText(outTradeNo),
  paid: status === 'success',
  payStatus: { success: '3', fail: '2', pending: '1' }[status],
  status,
})

/** An order that was given up, perhaps on another phone. */
export const closedState = (outTradeNo: unknown): OrderPayState => ({ ...payState('fail', outTradeNo), closed: '订单已取消' })

export const closedReason = (answer: unknown) => firstText(readAnswer(answer).closed)

/** Refunds and what follows a payment count as paid too. */
function stateOf(code: unknown, failed: string[]) {
  const text = firstText(code)
  if (!text || text === '1') return 'pending'
  return failed.includes(text) ? 'fail' : 'success'
}

interface OrderStates { id?: string, payStatus?: string, appointmentStatus?: string }

export function toServiceOrderPayState(order: OrderStates, outTradeNo?: string) {
  const number = firstText(outTradeNo, order.id)
  const status = firstText(order.payStatus) ? stateOf(order.payStatus, ['0', '2']) : stateOf(order.appointmentStatus, ['0'])
  return status !== 'success' && order.appointmentStatus === '0' ? closedState(number) : payState(status, number)
}

export const toCardOrderPayState = (order: OrderStates, outTradeNo?: string) =>
  payState(stateOf(order.payStatus, ['0', '2']), firstText(outTradeNo, order.id))
