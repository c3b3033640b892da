/** Settles a payment that was left open, when the page that takes the money is shown again. */
import { pageStack, topPage } from '@/platform/pages'
import { failureText, type OrderPayState } from './answers'
import type { OnlinePaymentOptions } from './options'
import { DEFAULT_PENDING_KEY, getPendingPayment, pendingTime, takePendingPayment, type PendingPayment } from './pending'
import { cashierPath, isWebviewRoute, openPaymentResult } from './results'
import { settle } from './settle'

export interface RecoveryOptions extends Pick<OnlinePaymentOptions, 'queryOrder' | 'onCancelOrder' | 'successRedirect'> {
  pendingKey?: string
  expireMs?: number
}

export interface Recovery {
  /** False: there was nothing to settle, or it can't be settled yet. */
  handled: boolean
  status?: OrderPayState['status']
}

const running = new Map<string, Promise<Recovery>>()

/** Who asks while the same payment is being settled gets the same answer. */
export function recoverPendingPayment(options: RecoveryOptions): Promise<Recovery> {
  const { pendingKey = DEFAULT_PENDING_KEY } = options
  const run = running.get(pendingKey) ?? recover(pendingKey, options)
    .catch((error): Recovery => {
      console.warn('at services/payment/paymentFlow/recovery: 回退查单失败', failureText(error))
      return { handled: false }
    })
    .finally(() => running.delete(pendingKey))
  running.set(pendingKey, run)
  return run
}

/** ms in which a payment app may still be opening. */
const graceTime = 1500

/** The cashier settles its payment itself, also when another page lies over it. */
const isCashierOpen = () => pageStack.some(({ path }) => path === cashierPath)

async function recover(key: string, options: RecoveryOptions): Promise<Recovery> {
  const { queryOrder, onCancelOrder, successRedirect, expireMs = pendingTime } = options
  const payment = getPendingPayment(key, expireMs)
  if (!payment) return { handled: false }
  if (isWebviewRoute(topPage()?.path) || isCashierOpen()) return { handled: false, status: 'pending' }

  const ask = async () => settle(key, payment, await queryOrder({ ...payment }), successRedirect)
  const status = await ask()
  if (status !== 'pending') return { handled: true, status }
  const goesOn = isCashierOpen() || pageStack.some(({ path }) => isWebviewRoute(path)) || Date.now() - payment.createdAt < graceTime
  if (goesOn) return { handled: false, status }

  const cancelled = await cancel(onCancelOrder, payment)
  // A server that keeps the order may have been paid in the meantime.
  if (onCancelOrder && !cancelled && await ask() === 'success') return { handled: true, status: 'success' }
  if (takePendingPayment(key, payment)) {
    void openPaymentResult({ ...payment, status, failReason: cancelled ? '已取消支付' : '' })
  }
  return { handled: true, status }
}

async function cancel(onCancelOrder: RecoveryOptions['onCancelOrder'], payment: PendingPayment) {
  try {
    return (await onCancelOrder?.({ ...payment }))?.code === 200
  } catch (error) {
    console.warn('at services/payment/paymentFlow/recovery: 取消待支付订单失败', failureText(error))
    return false
  }
}
