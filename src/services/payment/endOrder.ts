/** Cancels an order, unless the server says that it is paid. */
import { isCancelledCall, isRecordGone, isUnanswered, leaveFailureToCaller } from '@/api/failures'
import { forThisUser } from '@/api/token'
import { settlingTime } from '@/api/userChanges'
import { wait } from '@/platform/timers'
import { closed, failureText, saysClosed, saysPaid, type PaymentState } from './answers'

export interface OrderCalls {
  /** Returns nothing if the server has deleted the order. */
  query: () => Promise<PaymentState | undefined>
  cancel: () => Promise<unknown>
}

type OrderEnd =
  | Extract<PaymentState, { status: 'paid' }>
  /** "taken" means that the server calls the order paid, although its record doesn't show the payment yet. */
  | { status: 'closed' | 'taken' }
  /** `reason` says why the server refuses to cancel the order. */
  | { status: 'unknown', reason?: string }

/**
 * Cancels an order that the user may have paid, so that another one can take its place. The order must just have been read as unpaid,
 * because the server also cancels paid bookings, and refunds them.
 */
export async function endOrder({ query, cancel }: OrderCalls, isLastTry = false): Promise<OrderEnd> {
  const tryAgain = forThisUser(() => endOrder({ query, cancel }, true))
  const state = await query().then(state => state ?? closed(), (error) => {
    if (isCancelledCall(error)) throw error
    return isRecordGone(error) ? closed() : undefined
  })
  if (state?.status === 'paid' || state?.status === 'closed') return state
  if (!state || isLastTry) return { status: 'unknown' }
  try {
    await leaveFailureToCaller(cancel)
    return { status: 'closed' }
  } catch (error) {
    const reason = failureText(error, '')
    if (saysPaid(reason)) return { status: 'taken' }
    // If only the answer got lost, the order's record shows a moment later that it is cancelled.
    await wait(settlingTime)
    const end = await tryAgain()
    if (end.status !== 'unknown') return end
    if (saysClosed(reason)) return { status: 'closed' }
    return isUnanswered(error) ? end : { ...end, reason }
  }
}
