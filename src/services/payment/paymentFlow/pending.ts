/**
 * Open payments: the money may be on its way, and nobody knows yet. Each is kept on the phone from before it can be paid
 * until its order has told, through a reload and the end of the app. Several watch the same one: the cashier, the
 * questions behind a payment page, the page that takes the money when it is shown again. `tellEnd` decides between them
 * who tells the user how the payment ended; everybody else stays silent.
 */
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { wait } from '@/platform/timers'
import { isAppOpening } from '@/services/payment/allinpayPayment'
import { store } from '@/store'
import type { SettledPayment } from './results'

export interface PendingPayment extends Partial<Omit<SettledPayment, 'status'>> {
  /** The order, by the number that its query understands; empty as long as only the server knows it. */
  outTradeNo: string
  /** Then the user's orders that were there before. */
  before?: string[]
  /** What is paid for, where that has another number. */
  orderId?: string
  /** ms */
  createdAt: number
  /** Who pays: nobody else who signs in on this phone can ask for the order. */
  userId?: string
  /** The user has heard that it wasn't paid yet: only a payment is news. */
  told?: boolean
  /** False opens the page of a success over the one shown instead of in its place. */
  replaceCurrentPage?: boolean
}

export const DEFAULT_PENDING_KEY = 'payment-flow:pending'

/** How long a payment may take, in ms. */
export const pendingTime = 300000

const isSomebodyElses = ({ userId }: PendingPayment) =>
  Boolean(userId && store.userInfo.userId) && userId !== store.userInfo.userId

/** When the payments were begun whose end is being told. */
const beingTold = new Set<number>()

/** The payment that the user left open under this key; one that is too old is forgotten. */
export function getPendingPayment(key = DEFAULT_PENDING_KEY, expireMs = pendingTime): PendingPayment | null {
  const record = getStorage<PendingPayment>(key)
  if (!record || !(record.outTradeNo || record.before) || isSomebodyElses(record) || beingTold.has(record.createdAt)) return null
  if (Date.now() - (Number(record.createdAt) || 0) <= expireMs) return record
  removeStorage(key)
  return null
}

/** The open payment of this very order. Things that are ordered by paying for them have no number before: one at a time. */
export function findOpenPayment(key: string, orderId?: string, expireMs?: number) {
  const record = getPendingPayment(key, expireMs)
  return record && (!orderId || (record.orderId || record.outTradeNo) === orderId) ? record : null
}

/** For a payment that isn't paid and can't be any more; another order's stays. */
export function clearPendingPayment(key = DEFAULT_PENDING_KEY, orderId?: string) {
  if (findOpenPayment(key, orderId)) removeStorage(key)
}

export function keepPendingPayment<Payment extends Omit<PendingPayment, 'createdAt'>>(key: string, payment: Payment) {
  const record = { ...payment, userId: store.userInfo.userId, createdAt: Date.now() }
  setStorage(key, record)
  return record
}

const isSame = (stored: PendingPayment | null | '', { outTradeNo, createdAt }: PendingPayment) =>
  Boolean(stored) && (stored as PendingPayment).outTradeNo === outTradeNo && (stored as PendingPayment).createdAt === createdAt

/** Neither settled nor too old nor replaced by a later payment. */
export const isPending = (key: string, record: PendingPayment) => isSame(getPendingPayment(key), record)

export function markTold(key: string, record: PendingPayment) {
  record.told = true
  if (isSame(getStorage<PendingPayment>(key), record)) setStorage(key, record)
}

/** The keys of payments that the server is just being asked to take. */
export const underway = new Set<string>()
/** ms in which a server may still be busy with what it was asked before a restart. */
const graceTime = 1500
/** That it isn't paid yet doesn't mean anything. */
export const isUnderway = (key: string, { createdAt, payChannel }: PendingPayment) =>
  underway.has(key) || Date.now() - createdAt < graceTime || (payChannel !== 'BALANCE' && isAppOpening())

/** In ms: who reloads just when the page of the success opens may still get the one before, a slow phone even later. */
const turningTime = 5000

/** The first who asks tells the user how the payment ended. It is kept until that is done, for an app that starts anew. */
export function tellEnd(key: string, record: PendingPayment | null, tell: () => unknown) {
  if (!record) return void tell()
  if (!isPending(key, record)) return
  beingTold.add(record.createdAt)
  void Promise.resolve().then(tell).then(() => wait(turningTime)).finally(() => {
    if (isSame(getStorage<PendingPayment>(key), record)) removeStorage(key)
  })
}
