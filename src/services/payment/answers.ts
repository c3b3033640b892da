/** The state of a payment as its service reports it. Each kind of order reads the state from its own record. */
import { asItCame } from '@/utils/answer'
import { asRecord, firstGiven, recordIn } from '@/utils/shapes'

/** There is no state where the service knows of no payment. */
export type PaymentState =
  /** The order's number may differ from the number of the payment. */
  | { status: 'paid', paidAt?: string, number?: string }
  | { status: 'open' }
  /** Another try may follow. */
  | { status: 'failed', reason: string }
  /** Nobody can pay the order any more, not even by another try. */
  | { status: 'closed', reason: string }

export const paid = (paidAt?: string): PaymentState => ({ status: 'paid', paidAt })
export const open: PaymentState = { status: 'open' }
export const failed = (reason = ''): PaymentState => ({ status: 'failed', reason: reason || '支付未完成，请稍后重试' })
/** The order was given up, perhaps on another phone. */
export const closed = (reason = '订单已取消'): PaymentState => ({ status: 'closed', reason })

/** Reads the `payStatus` that most orders share. Refunds and all later states count as paid. */
export function readPayStatus(payStatus = '', paidAt?: string): PaymentState {
  if (['', '1'].includes(payStatus)) return open
  return ['0', '2'].includes(payStatus) ? failed() : paid(paidAt)
}

export const firstText = (...values: unknown[]) => String(firstGiven(...values) ?? '')

type Fields = Record<string, unknown>

/** The service's reason for a failed payment. */
export function reasonIn(record: unknown, otherwise?: string) {
  const { failReason, payStatusName, message, msg } = asRecord<Fields>(record)
  return firstText(failReason, payStatusName, message, msg, otherwise)
}

export function paidAtIn(record: unknown) {
  const { paidAt, payTime, paymentTime } = asRecord<Fields>(record)
  return firstText(paidAt, payTime, paymentTime)
}

/** The words of our servers and of the provider, in capitals. */
const paidWords = ['TRUE', 'SUCCESS', 'PAID', 'BALANCE', 'ZERO', '3', '00']
const failedWords = ['FALSE', 'FAIL', 'FAILED', 'CANCEL', 'CANCELLED', '2', '0']
const isYes = (value: unknown) => /^(true|1)$/i.test(String(value))

/**
 * Reads the state where the service answers like the provider: from `paid`, else from the first field that names a state. `success`
 * counts only if no other field does.
 */
export function readProviderState(answer: object): PaymentState | undefined {
  const record = recordIn(answer)
  if (!record) return undefined
  // The fields are read as they came: as a flag, a `success` of "PENDING" would be true.
  const { paid: isPaid, trxStatus, payStatus, paymentStatus, tradeStatus, status, payRoute, success } = asItCame(record)
  // With a `paid` of false the payment is open, whatever `success` says.
  const told = [trxStatus, payStatus, paymentStatus, tradeStatus, status, payRoute, firstGiven(isPaid) === undefined ? undefined : 'OPEN']
  const word = isYes(isPaid) ? 'PAID' : firstText(...told, isYes(success) ? 'PAID' : success).toUpperCase()
  if (paidWords.includes(word)) return paid(paidAtIn(record))
  return failedWords.includes(word) ? failed(reasonIn(record)) : open
}

/** The reason of a failure in words for the user. The browser's own error messages aren't. */
export function failureText(error: unknown, otherwise = '支付失败，请重试') {
  const { msg, message } = asRecord<Fields>(error)
  const isTechnical = error instanceof Error && !/[一-龥]/.test(error.message)
  return firstText(msg, isTechnical ? '' : message, otherwise)
}

/** Whether the service refuses because the order is paid. The order's record may say so only later. */
export const saysPaid = (reason: string) => /已(支付|付款)/.test(reason)
