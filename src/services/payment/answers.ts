/** Reads the answers of the servers: whether an order is paid, and why a payment has failed. */
import { payStates } from '@/api/states'
import { getOriginal } from '@/utils/answer'
import { asRecord, firstGiven, findRecord } from '@/utils/shapes'

export type PaymentState =
  /** `number` is the order's number, which may differ from the payment's number. `payChannel` is missing if the order doesn't show it. */
  | { status: 'paid', paidAt?: string, number?: string, payChannel?: string }
  | { status: 'open' }
  /** This attempt to pay has failed, but the user can try again. */
  | { status: 'failed', reason: string }
  /** The order can't be paid any more, not even by another try. */
  | { status: 'closed', reason: string }

export const paid = (paidAt?: string): PaymentState => ({ status: 'paid', paidAt })
export const open: PaymentState = { status: 'open' }
export const failed = (reason = ''): PaymentState => ({ status: 'failed', reason: reason || '支付未完成，请稍后重试' })
export const closed = (reason = '订单已取消'): PaymentState => ({ status: 'closed', reason })

export function readPayStatus(payStatus = '', paidAt?: string): PaymentState {
  if (['', payStates.unpaid].includes(payStatus)) return open
  // Some servers write "0" after a failed payment.
  return ['0', payStates.failed].includes(payStatus) ? failed() : paid(paidAt)
}

export const firstText = (...values: unknown[]) => String(firstGiven(...values) ?? '')

type Fields = Record<string, unknown>

export function readReason(record: unknown, otherwise?: string) {
  const { failReason, payStatusName, message, msg } = asRecord<Fields>(record)
  return firstText(failReason, payStatusName, message, msg, otherwise)
}

export function readPaidAt(record: unknown) {
  const { paidAt, payTime, paymentTime } = asRecord<Fields>(record)
  return firstText(paidAt, payTime, paymentTime)
}

const paidWords = ['TRUE', 'SUCCESS', 'PAID', 'BALANCE', 'ZERO', '3', '00']
const failedWords = ['FALSE', 'FAIL', 'FAILED', 'CANCEL', 'CANCELLED', '2', '0']
const isYes = (value: unknown) => /^(true|1)$/i.test(String(value))

/** `success` is used only if no other field has a state. */
export function readProviderState(answer: object): PaymentState | undefined {
  const record = findRecord(answer)
  if (!record) return undefined
  // Reads the server's original values, because `readAnswer` turns a `success` of "PENDING" into true.
  const { paid: isPaid, trxStatus, payStatus, paymentStatus, tradeStatus, status, payRoute, success } = getOriginal(record)
  // `paid: false` alone means that the payment is still open.
  const states = [trxStatus, payStatus, paymentStatus, tradeStatus, status, payRoute, firstGiven(isPaid) === undefined ? undefined : 'OPEN']
  const word = isYes(isPaid) ? 'PAID' : firstText(...states, isYes(success) ? 'PAID' : success).toUpperCase()
  if (paidWords.includes(word)) return paid(readPaidAt(record))
  return failedWords.includes(word) ? failed(readReason(record)) : open
}

export function failureText(error: unknown, otherwise = '支付失败，请重试') {
  const { msg, message } = asRecord<Fields>(error)
  const isTechnical = error instanceof Error && !/[一-龥]/.test(error.message)
  return firstText(msg, isTechnical ? '' : message, otherwise)
}

export const saysPaid = (reason: string) => /已(支付|付款)/.test(reason)
/** An order that is closed or cancelled can't be paid any more. */
export const saysClosed = (reason: string) => /(订单|预约)已(关闭|取消)/.test(reason)
