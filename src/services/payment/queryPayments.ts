/** Queries the results of payments until they are known. */
import { isUnanswered, type ApiError } from '@/api/failures'
import { settlingTime } from '@/api/userChanges'
import { lifecycle } from '@/platform/lifecycle'
import { network } from '@/platform/network'
import { now } from '@/platform/now'
import { wait, rejectAfter } from '@/platform/timers'
import { failureText, saysPaid, type PaymentState } from './answers'
import {
  endAbandonedCalls, findPayment, getStartTime, isRecent, mayCancelOrder, recordEvidence, storeMustCancel, type Payment,
} from './ledger'
import type { PaymentOrder } from './results'
import {
  canCancel, evidenceFromQuery, findOrder, fullPatience, isAccepted, isAnswerCurrent, isResultUnknown, type ListedOrder,
} from './rules'

type AskedPayment = Partial<PaymentOrder>

/** If one of these functions fails, the result of the payment stays unknown. */
export interface PaymentQueries {
  queryOrder: (payment: PaymentOrder) => Promise<PaymentState | undefined>
  listOrders?: (payment: AskedPayment) => Promise<ListedOrder[]>
  querySubject?: (payment: AskedPayment) => Promise<PaymentState | undefined>
  /** If the server confirms the cancellation, nobody can pay the order any more. */
  onCancelOrder?: (payment: PaymentOrder) => Promise<{ code?: unknown } | void>
}

export interface FailedTry {
  payment: Payment
  /** Why nobody can pay this order any more. */
  closedReason: string
  reason: string
  isRefusal?: boolean
}

/** Other refusals, such as "no permission" or "service not found", say nothing about the order. */
const saysOrderGone = ({ msg }: Partial<ApiError>) => /(订单|预约|记录|账单|卡券)(不存在|已被?删除)/.test(msg ?? '')

function queryState(payment: Payment, { queryOrder, listOrders, querySubject }: PaymentQueries) {
  const answer = async (): Promise<{ state?: PaymentState, order?: PaymentOrder }> => {
    const number = payment.number ?? (payment.before && findOrder(payment, await listOrders!(payment))?.number)
    if (!number) return { state: payment.stage === 'refused' ? await querySubject?.(payment) : undefined }
    const order = { ...payment, number }
    const state = await queryOrder(order).catch((error): undefined => {
      // Some servers find a new order only after a moment.
      if (isRecent(payment) || !saysOrderGone(error)) throw error
    })
    return { state, order }
  }
  const queriesBefore = fullPatience - payment.patience
  return rejectAfter(Math.min(4000 * 2 ** Math.max(0, queriesBefore), 20000), answer())
}

/** Returns nothing if the app has no reason to cancel the order. */
async function cancelUnwantedOrder(payment: Payment, order: PaymentOrder, { onCancelOrder }: PaymentQueries) {
  if (!onCancelOrder || !payment.mustCancel || !canCancel(payment) || !mayCancelOrder(payment)) return undefined
  const answer = await onCancelOrder(order).catch((error: ApiError) => error)
  if (answer && answer.code === 200) return 'cancelled'
  if (answer && isUnanswered(answer)) return 'unanswered'
  // The server refuses to cancel a payment that the user has just made, even if the order doesn't show the payment yet.
  return saysPaid(failureText(answer, '')) ? 'paid' : 'refused'
}

/** Ends the app's tries to cancel the order, because the server refuses it. */
function keepOrder(payment: Payment, refusal: 'paid' | 'refused'): Payment {
  const { id } = payment
  const isTaken = refusal === 'paid' && isAnswerCurrent(findPayment(id), payment)
  if (isTaken) return recordEvidence(id, 'taken')!
  storeMustCancel(id, false)
  return { ...payment, mustCancel: false }
}

function readSuccess(payment: Payment, state?: PaymentState, order?: PaymentOrder) {
  if (state?.status !== 'paid') return undefined
  // The user may have paid the order in another way on another phone.
  const { number, paidAt, payChannel = payment.payChannel } = state
  return { number: number || order?.number, paidAt, payChannel }
}

function describeFailure(payment: Payment, state?: PaymentState): FailedTry {
  const { reportedFailure = '', reason = reportedFailure } = payment
  if (state?.status === 'closed') return { payment, closedReason: state.reason, reason: '' }
  // The user has chosen to pay again, so this failure is no news.
  if (isAccepted(payment, payment)) return { payment, closedReason: '', reason: '' }
  if (reason) return { payment, closedReason: '', reason, isRefusal: true }
  return { payment, closedReason: '', reason: state?.status === 'failed' ? state.reason : '' }
}

/** Returns nothing if the payment has succeeded, if its result is still unknown, or if it ends only because it is days old. */
async function queryPayment(payment: Payment, queries: PaymentQueries): Promise<FailedTry | undefined> {
  const { id, stage, way } = payment
  const isCurrent = (isPaid?: boolean) => isAnswerCurrent(findPayment(id), payment, isPaid)
  try {
    // The server may have taken the money although it refused the payment, so the app waits before it asks for the result.
    if (stage === 'refused' && way === 'balance') await wait(settlingTime)
    const askedAt = now()
    const { state, order } = await queryState(payment, queries)
    const isOpen = !state || state.status === 'open'
    const cancellation = isOpen && order ? await cancelUnwantedOrder(payment, order, queries) : undefined
    if (cancellation === 'paid' || cancellation === 'refused') {
      // The user may have paid since the query, so the app asks again.
      return await queryPayment(keepOrder(payment, cancellation), queries)
    }
    if (!isCurrent(state?.status === 'paid')) return
    // The phone may have slept during the query, and the answer may have corrected the app's clock.
    const age = Math.min(askedAt, now()) - getStartTime(payment)
    const evidence = evidenceFromQuery(payment, { status: state?.status, cancellation, age })
    // The user may have chosen to pay again during the query.
    const latest = findPayment(id)!
    const isOver = !recordEvidence(id, evidence, readSuccess(payment, state, order))
    if (isOver && evidence !== 'unpaidForDays') return describeFailure(latest, state)
  } catch (error) {
    console.warn('查单失败', failureText(error))
    if (isCurrent()) recordEvidence(id, 'silence')
  }
}

/** With `cancelsOpen`, this query and the later ones also cancel the orders, until the server has answered. */
export async function queryPayments(payments: Payment[], queries: PaymentQueries, { cancelsOpen = false } = {}) {
  await endAbandonedCalls(payments)
  const findLatest = () => payments.flatMap(({ id }) => findPayment(id) ?? [])
  if (cancelsOpen) findLatest().filter(canCancel).forEach(({ id }) => storeMustCancel(id, true))
  const ends = await Promise.all(findLatest().filter(isResultUnknown).map(payment => queryPayment(payment, queries)))
  return ends.filter(end => end !== undefined)
}

const skipWaits = new Set<() => void>()
export const queryPaymentsNow = () => skipWaits.forEach(skipWait => skipWait())
lifecycle.on('show', queryPaymentsNow)
network.on('change', connected => void (connected && queryPaymentsNow()))
network.on('return', queryPaymentsNow)

function untilQueriedNow(work: Promise<unknown>) {
  let skipWait!: () => void
  const skipped = new Promise<void>(resolve => (skipWait = resolve))
  skipWaits.add(skipWait)
  return Promise.race([work, skipped]).finally(() => skipWaits.delete(skipWait))
}

export async function repeatQuery(query: () => Promise<unknown>, isWanted: () => boolean) {
  while (isWanted()) {
    await untilQueriedNow(query())
    if (isWanted()) await untilQueriedNow(wait(4000))
  }
}
