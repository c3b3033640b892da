/** Settles a payment that was left open, when the page that takes the money is shown again. */
import { pageStack, topPage } from '@/platform/pages'
import { failureText, getPaidAt, getPayFailReason, isPaymentFailed, isPaymentSuccess, type PaymentAnswer } from './answers'
import type { OnlinePaymentOptions } from './options'
import { DEFAULT_PENDING_KEY, getPendingPayment, pendingTime, settlePendingPayment, type PendingPayment } from './pending'
import { homeAddress, isWebviewRoute, openPaymentResult, redirectPaymentSuccess, type SettledPayment } from './results'

export interface RecoveryOptions extends Pick<OnlinePaymentOptions, 'queryOrder' | 'onCancelOrder' | 'successRedirect'> {
  pendingKey?: string
  expireMs?: number
}

export interface Recovery {
  /** False: there was nothing to settle, or it can't be settled yet. */
  handled: boolean
  /**
   * If `handled` is false, 'pending' means that the user may still be paying, and no status means
   * that there was no record or that the recovery failed. If it is true, 'pending' means that the
   * payment was closed unpaid.
   */
  status?: 'success' | 'fail' | 'pending'
}

/**
 * One recovery per pending key. An entry stays only until its promise has settled.
 */
const running = new Map<string, Promise<Recovery>>()

/** Who asks while the same payment is being settled gets the same answer. */
export function recoverPendingPayment(options: RecoveryOptions): Promise<Recovery> {
  const { pendingKey = DEFAULT_PENDING_KEY } = options
  // A second caller gets the promise that is already running, and its own options are not used.
  // The entry is deleted after `set` even if `recover` ends at once, because `finally` runs later
  // than this synchronous code.
  const run = running.get(pendingKey) ?? recover(pendingKey, options)
    .catch((error): Recovery => {
      console.warn('at utils/paymentFlow: 回退查单失败', failureText(error))
      return { handled: false }
    })
    .finally(() => running.delete(pendingKey))
  running.set(pendingKey, run)
  return run
}

/** A payment app may just be opening. */
const graceTime = 1500
const stillOpen: Recovery = { handled: false, status: 'pending' }

async function recover(key: string, { queryOrder, onCancelOrder, successRedirect, expireMs = pendingTime }: RecoveryOptions) {
  const record = getPendingPayment(key, expireMs)
  if (!record) return { handled: false }
  // While the payment page is on top, the user is still paying there, so the server isn't even
  // asked.
  if (isWebviewRoute(topPage()?.path)) return stillOpen
  const payment = resultOf(record)

  // Returns undefined if the answer is neither paid nor failed. If somebody else settled the
  // payment first, it still reports the status as handled but opens no second result.
  function settled(answer: PaymentAnswer): Recovery | undefined {
    if (isPaymentSuccess(answer)) {
      if (settlePendingPayment(key, record!)) {
        void redirectPaymentSuccess(successRedirect, { ...payment, paidAt: getPaidAt(answer) }, record!.replaceCurrentPage)
      }
      return { handled: true, status: 'success' }
    }
    if (!isPaymentFailed(answer)) return undefined
    if (settlePendingPayment(key, record!)) {
      void openPaymentResult({ ...payment, status: 'fail', failReason: getPayFailReason(answer) })
    }
    return { handled: true, status: 'fail' }
  }

  const end = settled(await queryOrder({ ...record }))
  if (end) return end
  // The payment counts as open if its page lies anywhere in the stack or the record is younger
  // than 1500 ms. A record made at 10000 is still open at 11400, but no longer at 11500.
  const open = pageStack.some(page => isWebviewRoute(page.path)) || Date.now() - record.createdAt < graceTime
  if (open) return stillOpen

  const cancelled = await cancel(onCancelOrder, record)
  // If the order couldn't be cancelled, it may have been paid since the first question, so the
  // server is asked once more before the payment is closed as unpaid. Without `onCancelOrder` this
  // question is skipped.
  if (onCancelOrder && !cancelled) {
    // The server keeps an order that was paid in the meantime.
    const late = await queryOrder({ ...record })
    if (isPaymentSuccess(late)) return settled(late)!
  }
  // The record is settled before the page opens, so a watcher that still runs can't show another
  // result.
  if (settlePendingPayment(key, record)) {
    void openPaymentResult({ ...payment, status: 'pending', failReason: cancelled ? '已取消支付' : '' })
  }
  return { handled: true, status: 'pending' as const }
}

async function cancel(onCancelOrder: RecoveryOptions['onCancelOrder'], record: PendingPayment) {
  try {
    // Only code 200 counts as cancelled. Without a handler the code is undefined, which gives
    // false.
    return (await onCancelOrder?.({ ...record }))?.code === 200
  } catch (error) {
    console.warn('at utils/paymentFlow: 取消待支付订单失败', failureText(error))
    return false
  }
}

/**
 * Copies only what a result page takes, so the record's own `createdAt` and `replaceCurrentPage`
 * stay out of it.
 */
const resultOf = (record: PendingPayment): SettledPayment => ({
  scene: record.scene,
  amount: record.amount,
  outTradeNo: record.outTradeNo,
  payChannel: record.payChannel,
  primaryAction: record.primaryAction,
  secondaryAction: record.secondaryAction ?? homeAddress,
  retryAction: record.retryAction,
  extra: record.extra ?? {},
})
