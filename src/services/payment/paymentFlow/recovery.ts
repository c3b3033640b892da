/** Settles a payment that was left open, when the page that takes the money is shown again. */
import { shallowReactive } from 'vue'
import { toast } from '@/platform/dialogs'
import { pageStack, topPage } from '@/platform/pages'
import { failureText, type OrderPayState } from './answers'
import { askNow, askPayment, followPayment, type News } from './asking'
import type { OnlinePaymentOptions } from './options'
import {
  clearPendingPayment, DEFAULT_PENDING_KEY, getPendingPayment, isPending, isUnderway, markTold, pendingTime, type PendingPayment,
} from './pending'
import { cashierPath, isWebviewRoute, openPaymentResult } from './results'
import { settle } from './settle'

export interface RecoveryOptions extends Pick<OnlinePaymentOptions, 'queryOrder' | 'onCancelOrder' | 'successRedirect'> {
  pendingKey?: string
  expireMs?: number
}

export interface Recovery {
  /** False: there was nothing to settle, or the user has left before it could be. */
  handled: boolean
  status?: OrderPayState['status']
}

/** The pages that wait to hear how a payment ended, by their id. */
export const confirming = shallowReactive(new Set<number>())

const running = new Map<string, Promise<Recovery>>()

/**
 * Answers once it is known whether the payment is paid, however long that takes. One that isn't may still be paid in the
 * other app: as long as the page shows, that is found out too. Who asks meanwhile gets the same answer.
 */
export function recoverPendingPayment(options: RecoveryOptions): Promise<Recovery> {
  const { pendingKey = DEFAULT_PENDING_KEY } = options
  askNow()
  const run = running.get(pendingKey) ?? recover(pendingKey, options).finally(() => running.delete(pendingKey))
  running.set(pendingKey, run)
  return run
}

/** The cashier settles its payment itself, also when another page lies over it. */
const isCashierOpen = () => pageStack.some(({ path }) => path === cashierPath)

/** The latest questions about a key take the place of earlier ones. */
const latest = new Map<string, object>()

async function recover(key: string, { queryOrder, onCancelOrder, successRedirect, expireMs = pendingTime }: RecoveryOptions) {
  const payment = getPendingPayment(key, expireMs)
  if (!payment) return { handled: false }
  if (isCashierOpen() || pageStack.some(({ path }) => isWebviewRoute(path))) return { handled: false, status: 'pending' } as const

  let page = topPage()
  const own = {}
  latest.set(key, own)
  const isWanted = () => latest.get(key) === own && topPage() === page && isPending(key, payment)
  const question = () => queryOrder({ ...payment })

  const { id } = page!
  const slow = setTimeout(() => confirming.add(id), 400)
  return new Promise<Recovery>((resolve) => {
    let known = false
    async function hear({ status, answer }: News) {
      if (status === 'unknown' || (status === 'pending' && (known || isUnderway(key, payment!)))) return
      if (status === 'pending') status = await giveUp()
      else settle(key, payment!, answer, successRedirect)
      if (status === 'unknown') return
      known = true
      resolve({ handled: true, status })
    }
    void followPayment(question, hear, isWanted).finally(() => resolve({ handled: false, status: 'pending' }))
  }).finally(() => {
    clearTimeout(slow)
    confirming.delete(id)
  })

  async function giveUp(): Promise<News['status']> {
    const wasTold = getPendingPayment(key)?.told
    const cancelled = await cancel(onCancelOrder, payment!)
    if (onCancelOrder && !cancelled) {
      // A server that keeps the order may have been paid in the meantime.
      const { status, answer } = await askPayment(question)
      if (status !== 'pending') return status === 'unknown' ? status : settle(key, payment!, answer, successRedirect)
    }
    if (cancelled || payment!.payChannel === 'BALANCE') clearPendingPayment(key)
    else markTold(key, payment!)
    if (wasTold) return 'pending'
    if (payment!.payChannel === 'BALANCE') toast('支付未完成，请重新支付')
    else {
      await openPaymentResult({ ...payment, status: 'pending', failReason: cancelled ? '已取消支付' : '' })
      page = topPage()
    }
    return 'pending'
  }
}

async function cancel(onCancelOrder: RecoveryOptions['onCancelOrder'], payment: PendingPayment) {
  try {
    return (await onCancelOrder?.({ ...payment }))?.code === 200
  } catch (error) {
    console.warn('at services/payment/paymentFlow/recovery: 取消待支付订单失败', failureText(error))
    return false
  }
}
