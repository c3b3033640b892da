/** Settles a payment that was left open, when the page that takes the money is shown again. */
import { shallowReactive } from 'vue'
import { toast } from '@/platform/dialogs'
import { pageStack, topPage } from '@/platform/pages'
import { failureText, type OrderPayState } from './answers'
import { askNow, followPayment, type News } from './asking'
import type { OnlinePaymentOptions } from './options'
import {
  clearPendingPayment, DEFAULT_PENDING_KEY, getPendingPayment, isPending, isUnderway, markTold, pendingTime, type PendingPayment,
} from './pending'
import { cashierPath, isResultShown, isWebviewRoute, openPaymentResult } from './results'
import { settle } from './settle'

export interface RecoveryOptions extends Pick<OnlinePaymentOptions, 'queryOrder' | 'onCancelOrder' | 'successRedirect'> {
  pendingKey?: string
  expireMs?: number
}

export interface Recovery {
  /** False: there was nothing to settle, or it can't be settled yet. */
  handled: boolean
  /** Missing when nobody knows. */
  status?: OrderPayState['status']
}

/** The pages that wait to hear how a payment ended, by their id. */
export const confirming = shallowReactive(new Set<number>())

/** The latest run for each key, and the page that it is for. */
const running = new Map<string, { page?: number, answer: Promise<Recovery> }>()

/**
 * Answers once it is known whether the payment is paid, however long that takes. One that isn't may still be paid in the
 * other app: as long as the page shows, that is found out too. Who asks meanwhile on that page gets the same answer.
 */
export function recoverPendingPayment(options: RecoveryOptions): Promise<Recovery> {
  const { pendingKey = DEFAULT_PENDING_KEY } = options
  askNow()
  const page = topPage()?.id
  const before = running.get(pendingKey)
  if (before?.page === page) return before!.answer
  const run = { page, answer: recover(pendingKey, options).finally(() => running.get(pendingKey) === run && running.delete(pendingKey)) }
  running.set(pendingKey, run)
  return run.answer
}

/** It settles its payment itself, also when another page lies over it. */
const isCashierOpen = () => pageStack.some(({ path }) => path === cashierPath)

async function recover(key: string, options: RecoveryOptions): Promise<Recovery> {
  const payment = getPendingPayment(key, options.expireMs ?? pendingTime)
  if (!payment) return { handled: false }
  if (isCashierOpen()) return { handled: false }
  if (isWebviewRoute(topPage()?.path)) return { handled: false, status: 'pending' }

  const { id } = topPage()!
  const slow = setTimeout(() => confirming.add(id), 400)
  return findOut(key, payment, options).finally(() => {
    clearTimeout(slow)
    confirming.delete(id)
  })
}

/** The latest questions about a key take the place of earlier ones. */
const latest = new Map<string, object>()

const findOut = (key: string, payment: PendingPayment, options: RecoveryOptions) => new Promise<Recovery>((resolve) => {
  let page = topPage()
  const own = {}
  latest.set(key, own)
  const isWanted = () => latest.get(key) === own && topPage() === page && isPending(key, payment)
  let isRefused = false
  let isTold = false

  async function hear({ status, answer }: News) {
    if (status === 'unknown' || (status === 'pending' && (isTold || isUnderway(key, payment)))) return
    if (status !== 'pending') settle(key, payment, answer, options.successRedirect)
    // The user may still be paying there.
    else if (pageStack.some(({ path }) => isWebviewRoute(path))) return resolve({ handled: false, status })
    else {
      const cancelled = await cancel(options.onCancelOrder, payment)
      // A server that keeps the order may have been paid in the meantime: it is asked once more.
      if (options.onCancelOrder && !cancelled && !isRefused) return void (isRefused = true)
      await tellOpen(key, payment, cancelled)
      // The page that told it gives way to news of a late payment.
      if (isResultShown()) page = topPage()
    }
    isTold = true
    resolve({ handled: true, status })
  }
  void followPayment(() => options.queryOrder({ ...payment }), hear, isWanted)
    .finally(() => resolve({ handled: false }))
})

/** Nothing has been paid. Unless the order is given up, it may still be paid in the other app. */
async function tellOpen(key: string, payment: PendingPayment, cancelled: boolean) {
  const wasTold = getPendingPayment(key)?.told
  const isBalance = payment.payChannel === 'BALANCE'
  if (cancelled || isBalance) clearPendingPayment(key)
  else markTold(key, payment)
  if (wasTold) return
  if (isBalance) toast('支付未完成，请重新支付')
  else await openPaymentResult({ ...payment, status: 'pending', failReason: cancelled ? '已取消支付' : '' })
}

async function cancel(onCancelOrder: RecoveryOptions['onCancelOrder'], payment: PendingPayment) {
  try {
    return (await onCancelOrder?.({ ...payment }))?.code === 200
  } catch (error) {
    console.warn('at services/payment/paymentFlow/recovery: 取消待支付订单失败', failureText(error))
    return false
  }
}
