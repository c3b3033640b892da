/** What a service says of a payment. Each kind reads that from its own record; what the app goes on with is only the state. */
import { asItCame } from '@/utils/answer'
import { asRecord, firstGiven, recordIn } from '@/utils/shapes'

/** Where the service knows of no payment, a kind answers nothing. */
export type PaymentState =
  /** Its record may have another number than the payment that was asked for. */
  | { status: 'paid', paidAt?: string, number?: string }
  | { status: 'open' }
  /** Another try may follow. */
  | { status: 'failed', reason: string }
  /** Nobody can pay the order any more, not even by another try. */
  | { status: 'closed', reason: string }

export const paid = (paidAt?: string): PaymentState => ({ status: 'paid', paidAt })
export const open: PaymentState = { status: 'open' }
export const failed = (reason = ''): PaymentState => ({ status: 'failed', reason: reason || '支付未完成，请稍后重试' })
/** It was given up, perhaps on another phone. */
export const closed = (reason = '订单已取消'): PaymentState => ({ status: 'closed', reason })

/** By the scale that most orders share. Refunds and what follows a payment count as paid too. */
export function readPayStatus(payStatus = '', paidAt?: string): PaymentState {
  if (['', '1'].includes(payStatus)) return open
  return ['0', '2'].includes(payStatus) ? failed() : paid(paidAt)
}

export const firstText = (...values: unknown[]) => String(firstGiven(...values) ?? '')

type Fields = Record<string, unknown>

/** Why nothing came of it, as the service says. */
export function reasonIn(record: unknown, otherwise?: string) {
  const { failReason, payStatusName, message, msg } = asRecord<Fields>(record)
  return firstText(failReason, payStatusName, message, msg, otherwise)
}

export function paidAtIn(record: unknown) {
  const { paidAt, payTime, paymentTime } = asRecord<Fields>(record)
  return firstText(paidAt, payTime, paymentTime)
}

/** What our servers and the provider call it, in capitals. */
const paidWords = ['TRUE', 'SUCCESS', 'PAID', 'BALANCE', 'ZERO', '3', '00']
const failedWords = ['FALSE', 'FAIL', 'FAILED', 'CANCEL', 'CANCELLED', '2', '0']
const isYes = (value: unknown) => /^(true|1)$/i.test(String(value))

/**
 * For kinds whose service speaks as the provider does: `paid`, or else the first field that tells a state. `success` only counts
 * where none does.
 */
export function readProviderState(answer: object): PaymentState | undefined {
  const record = recordIn(answer)
  if (!record) return undefined
  // Read as a yes or no, a `success` of "PENDING" would be a yes.
  const { paid: isPaid, trxStatus, payStatus, paymentStatus, tradeStatus, status, payRoute, success } = asItCame(record)
  // A `paid` that says no leaves it open, whatever `success` says.
  const told = [trxStatus, payStatus, paymentStatus, tradeStatus, status, payRoute, firstGiven(isPaid) === undefined ? undefined : 'OPEN']
  const word = isYes(isPaid) ? 'PAID' : firstText(...told, isYes(success) ? 'PAID' : success).toUpperCase()
  if (paidWords.includes(word)) return paid(paidAtIn(record))
  return failedWords.includes(word) ? failed(reasonIn(record)) : open
}

/** What went wrong, as the user may read it. What the browser says of its own troubles is for nobody. */
export function failureText(error: unknown, otherwise = '支付失败，请重试') {
  const { msg, message } = asRecord<Fields>(error)
  const isTechnical = error instanceof Error && !/[一-龥]/.test(error.message)
  return firstText(msg, isTechnical ? '' : message, otherwise)
}

/** A service that refuses since the money is there: the order's own record may say so later. */
export const saysPaid = (reason: string) => /已(支付|付款)/.test(reason)
