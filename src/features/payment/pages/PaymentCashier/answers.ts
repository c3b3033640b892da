/*
 * Reads the differing answers of payment requests: is the order paid, has it failed, and what
 * should the page that opened the cashier hear? The checks share `fieldsOf`, which finds the level
 * that holds the fields. Paid and failed aren't opposites: an answer can match neither list, and
 * the cashier then goes on asking.
 */
import { payStates } from '@/api/states'
import { firstText } from '@/services/payment/answers'
import { asRecord } from '@/utils/shapes'

export type Fields = Record<string, unknown>

export function fieldsOf(answer: unknown): Fields {
  // With a truthy `data` only its fields count: `{ status: 'x', data: { payStatus: '3' } }` gives
  // `{ payStatus: '3' }`.
  const whole = asRecord<Fields>(answer)
  return whole.data ? asRecord<Fields>(whole.data) : whole
}

const stateFields = ['paid', 'success', 'status', 'payStatus', 'paymentStatus', 'tradeStatus']
/**
 * `includes` compares strictly, so the states are listed both as they are and as numbers.
 */
const paidWords = [true, 'success', 'SUCCESS', 'PAID', 'paid', 'BALANCE', 'ZERO', payStates.paid, Number(payStates.paid)]
const failedWords = [false, 'fail', 'FAIL', 'FAILED', 'failed', payStates.failed, Number(payStates.failed)]

const hasWord = (answer: unknown, names: string[], words: unknown[]) => names.some(name => words.includes(fieldsOf(answer)[name]))
/** `payRoute` may be the only field which says that an order is paid, for example if the order costs nothing. */
export const isCashierPaid = (answer: unknown) => hasWord(answer, [...stateFields, 'payRoute'], paidWords)
export const isCashierFailed = (answer: unknown) => hasWord(answer, stateFields, failedWords)

/**
 * The answer's own order number goes before `orderNumbers`, which are tried in the given order.
 */
export function toResult(answer: unknown, ...orderNumbers: unknown[]) {
  const fields = fieldsOf(answer)
  const failReason = firstText(fields.failReason)
  return {
    ...fields,
    outTradeNo: firstText(fields.outTradeNo, ...orderNumbers),
    failReason,
    message: firstText(fields.message, fields.msg, failReason),
  }
}
