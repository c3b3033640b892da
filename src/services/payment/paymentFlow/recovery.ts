/** Settles a payment that was left open, when the page that takes the money is shown again. */
import { shallowReactive } from 'vue'
import { toast } from '@/platform/dialogs'
import { pageStack, topPage } from '@/platform/pages'
import type { OrderPayState } from './answers'
import { askNow, followPayment, type News } from './asking'
import { giveUp } from './giveUp'
import type { OnlinePaymentOptions } from './options'
import {
  clearPendingPayment, DEFAULT_PENDING_KEY, getPendingPayment, isForgotten, isPending, isUnderway, notePayment, type PendingPayment,
} from './pending'
import { cashierPath, isResultShown, isWebviewRoute, openPaymentResult } from './results'
import { settle } from './settle'

export interface RecoveryOptions extends Pick<OnlinePaymentOptions, 'queryOrder' | 'onCancelOrder' | 'successRedirect'> {
  pendingKey?: string
  /** The page shows what is paid for: it stays. */
  stays?: boolean
}

export interface Recovery {
  /** False: there was nothing to settle, or it can't be settled yet. */
  handled: boolean
  /** Missing when nobody knows. */
  status?: OrderPayState['status']
}

/** The pages that wait to hear how a payment ended, by their id. */
export const confirming = shallowReactive(new Set<number>())

interface Run {
  page?: number
  answer: Promise<Recovery>
  /** Somebody wants to pay as soon as it is known: that they haven't yet is no news to them. */
  isAwaited: boolean
}
/** The latest one for each key. */
const running = new Map<string, Run>()

/**
 * Answers once it is known whether the payment is paid, however long that takes. One that isn't may still be paid in the
 * other app: as long as the page shows, that is found out too. Who asks meanwhile on that page gets the same answer.
 */
export function recoverPendingPayment(options: RecoveryOptions, isAwaited = false): Promise<Recovery> {
  const { pendingKey = DEFAULT_PENDING_KEY } = options
  const payment = getPendingPayment(pendingKey)
  // An open cashier settles its payment itself, also when another page lies over it.
  if (!payment || pageStack.some(({ path }) => path === cashierPath)) return Promise.resolve({ handled: false })
  if (isWebviewRoute(topPage()?.path)) return Promise.resolve({ handled: false, status: 'pending' })

  askNow()
  const page = topPage()!.id
  let run = running.get(pendingKey)
  if (run?.page !== page) {
    const own: Run = run = { page, isAwaited, answer: findOut(pendingKey, payment, options, () => own.isAwaited) }
    running.set(pendingKey, own)
    void own.answer.finally(() => running.get(pendingKey) === own && running.delete(pendingKey))
  }
  run.isAwaited ||= isAwaited
  return isAwaited || !payment.told ? sayConfirming(page, run.answer) : run.answer
}

function sayConfirming(page: number, answer: Promise<Recovery>) {
  const slow = setTimeout(() => confirming.add(page), 400)
  return answer.finally(() => {
    clearTimeout(slow)
    confirming.delete(page)
  })
}

/** The latest questions about a key take the place of earlier ones. */
const latest = new Map<string, object>()

const findOut = (
  key: string, payment: PendingPayment, options: RecoveryOptions, isAwaited: () => boolean,
) => new Promise<Recovery>((resolve) => {
  let page = topPage()
  const own = {}
  latest.set(key, own)
  const isWanted = () => latest.get(key) === own && topPage() === page && isPending(key, payment)
  const isOld = isForgotten(payment)
  let isKnown = false

  async function hear({ status, answer }: News): Promise<unknown> {
    if (status === 'unknown' || (status === 'pending' && (isKnown || (!isOld && isUnderway(key, payment))))) return
    if (status !== 'pending') settle(key, payment, answer, options.successRedirect)
    // The user may still be paying there.
    else if (pageStack.some(({ path }) => isWebviewRoute(path))) return resolve({ handled: false, status })
    else {
      const end = await giveUp(options, payment)
      if (end.status !== 'pending' && end.status !== 'cancelled') return hear(end)
      if (end.status === 'cancelled' || !payment.openedAt || isOld) clearPendingPayment(key)
      if (!payment.told && !isOld && !isAwaited()) await tellOpen(payment, options)
      notePayment(key, payment, { told: true })
      // The page that told it gives way to news of a late payment.
      if (isResultShown()) page = topPage()
    }
    isKnown = true
    resolve({ handled: true, status })
  }
  void followPayment(() => options.queryOrder({ ...payment }), hear, isWanted)
    .finally(() => resolve({ handled: false }))
})

/** Nothing has been paid, and nobody seems to be about to. */
async function tellOpen(payment: PendingPayment, { stays }: RecoveryOptions) {
  if (!payment.openedAt) toast('支付未完成，请重新支付')
  else if (stays) toast('已取消支付')
  else await openPaymentResult({ ...payment, status: 'cancel' })
}
