/**
 * Payments that may finish outside the app. Several watch the same one: the cashier, the poll behind a payment page,
 * the page that takes the money when it is shown again. The stored record decides between them: who takes it away
 * tells the user how the payment ended, everybody else stays silent.
 */
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { store } from '@/store'
import type { SettledPayment } from './results'

export interface PendingPayment extends Partial<Omit<SettledPayment, 'status'>> {
  /** The order, by the number that its query understands. */
  outTradeNo: string
  /** ms */
  createdAt: number
  /** Who pays: nobody else who signs in on this phone can ask for the order. */
  userId?: string | number
  /** False opens the page of a success over the one shown instead of in its place. */
  replaceCurrentPage?: boolean
}

export const DEFAULT_PENDING_KEY = 'payment-flow:pending'
export const SERVICE_ORDER_PENDING_KEY = 'payment-flow:service-order-list'
export const CARD_ORDER_PENDING_KEY = 'payment-flow:card-order'
export const PRICE_ADJUSTMENT_PENDING_KEY = 'payment-flow:price-adjustment'
export const VENUE_ORDER_LIST_PENDING_KEY = 'payment-flow:venue-order-list'
export const VENUE_RESERVATION_RESULT_PENDING_KEY = 'payment-flow:venue-reservation-result'
export const VENUE_RENT_PENDING_KEY = 'payment-flow:venue-rent'

/** How long a payment may take, in ms. */
export const pendingTime = 300000

const isSomebodyElses = ({ userId }: PendingPayment) =>
  Boolean(userId && store.userInfo.userId) && String(userId) !== String(store.userInfo.userId)

/** The payment that the user left open under this key; one that is too old is forgotten. */
export function getPendingPayment(key = DEFAULT_PENDING_KEY, expireMs = pendingTime): PendingPayment | null {
  const record = getStorage<PendingPayment>(key)
  if (!record || !record.outTradeNo || isSomebodyElses(record)) return null
  if (Date.now() - (Number(record.createdAt) || 0) <= expireMs) return record
  removeStorage(key)
  return null
}

export const clearPendingPayment = (key = DEFAULT_PENDING_KEY) => removeStorage(key)

export function keepPendingPayment<Payment extends Omit<PendingPayment, 'createdAt'>>(key: string, payment: Payment) {
  const record = { ...payment, userId: store.userInfo.userId, createdAt: Date.now() }
  setStorage(key, record)
  return record
}

const isSame = (stored: PendingPayment | null | '', { outTradeNo, createdAt }: PendingPayment) =>
  Boolean(stored) && (stored as PendingPayment).outTradeNo === outTradeNo && (stored as PendingPayment).createdAt === createdAt

/** Neither settled nor too old nor replaced by a later payment. */
export const isPending = (key: string, record: PendingPayment) => isSame(getPendingPayment(key), record)

/** True for the first who asks: the payment is over, and the caller tells the user how it ended. */
export function takePendingPayment(key: string, record: PendingPayment) {
  if (!isSame(getStorage<PendingPayment>(key), record)) return false
  clearPendingPayment(key)
  return true
}
