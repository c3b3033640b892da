/**
 * Open payments: the money may be on its way, and nobody knows yet. Each is kept on the phone from before it can be paid,
 * through a reload and the end of the app, and only its order ends it: when it says so, or when the service has given it up.
 * Several watch the same one: the cashier, the questions behind a payment page, the page that takes the money when it is
 * shown again. `tellEnd` decides between them who tells the user how the payment ended; everybody else stays silent.
 */
import { presentFor, startAddress } from '@/platform/lifecycle'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { wait } from '@/platform/timers'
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
  /** When a payment app or page was opened for it, in ms: somebody may pay there, however late. */
  openedAt?: number
  /** Who pays: nobody else who signs in on this phone can ask for the order. */
  userId?: string
  /** The user has heard that it wasn't paid yet: only a payment is news. */
  told?: boolean
  /** When the user has seen how it ended, in ms. */
  endedAt?: number
  /** False opens the page of a success over the one shown instead of in its place. */
  replaceCurrentPage?: boolean
}

export const DEFAULT_PENDING_KEY = 'payment-flow:pending'

const isSomebodyElses = ({ userId }: PendingPayment) =>
  Boolean(userId && store.userInfo.userId) && userId !== store.userInfo.userId

/** When the payments were begun whose end is being told. */
const beingTold = new Set<number>()

/** In ms: who reloads just when the page of the success opens may still get the one before, a slow phone even later. */
const turningTime = 5000
/** A reload that has brought the user back to the page where they paid has swallowed what they were told there. */
const isTold = ({ endedAt = 0 }: PendingPayment) =>
  endedAt > 0 && (location.hash !== startAddress || Date.now() - endedAt > 2 * turningTime)

/** The payment that the user left open under this key. */
export function getPendingPayment(key = DEFAULT_PENDING_KEY): PendingPayment | null {
  const record = getStorage<PendingPayment>(key)
  if (!record || !(record.outTradeNo || record.before) || isSomebodyElses(record) || beingTold.has(record.createdAt)) return null
  if (!isTold(record)) return record
  removeStorage(key)
  return null
}

/** The open payment of this very order. Things that are ordered by paying for them have no number before: one at a time. */
export function findOpenPayment(key: string, orderId?: string) {
  const record = getPendingPayment(key)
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

/** After a try that came to nothing: what was open before it still is. */
export const putBack = (key: string, before: PendingPayment | null) => before ? setStorage(key, before) : removeStorage(key)

const isSame = (stored: PendingPayment | null | '', { outTradeNo, createdAt }: PendingPayment) =>
  Boolean(stored) && (stored as PendingPayment).outTradeNo === outTradeNo && (stored as PendingPayment).createdAt === createdAt

/** Neither settled nor replaced by a later payment. */
export const isPending = (key: string, record: PendingPayment) => isSame(getPendingPayment(key), record)

/** Notes what has become of a payment, unless a later one has taken its place. */
export function notePayment(key: string, record: PendingPayment, news: Pick<PendingPayment, 'openedAt' | 'told' | 'endedAt'>) {
  Object.assign(record, news)
  if (isSame(getStorage<PendingPayment>(key), record)) setStorage(key, record)
}

/** The keys of payments that the server is just being asked to take. */
export const underway = new Set<string>()
/** ms in which a server may still be busy with what it was asked before a restart. */
const busyTime = 1500
/** ms in which a payment app may still come up, or its provider tell the service what somebody has just paid there. */
export const wordTime = 30000
/** That it isn't paid yet doesn't mean anything. */
export const isUnderway = (key: string, { createdAt, openedAt }: PendingPayment) =>
  underway.has(key) || Date.now() - createdAt < busyTime
  || (openedAt !== undefined && Math.min(presentFor(), Date.now() - openedAt) < wordTime)

/** ms after which nobody comes back from a payment app: such a payment is asked for once more, and holds up nobody. */
const longestVisit = 3600000
export const isForgotten = ({ createdAt }: PendingPayment) => Date.now() - createdAt > longestVisit

/** The first who asks tells the user how the payment ended. It is kept until that is done, for an app that starts anew. */
export function tellEnd(key: string, record: PendingPayment | null, tell: () => unknown) {
  if (!record) return void tell()
  if (!isPending(key, record)) return
  beingTold.add(record.createdAt)
  void Promise.resolve().then(tell).then(() => {
    notePayment(key, record, { endedAt: Date.now() })
    return wait(turningTime)
  }).finally(() => {
    if (isSame(getStorage<PendingPayment>(key), record)) removeStorage(key)
  })
}
