/** Stores each payment before the call to the server, so that no payment is lost when the app closes. */
import { shallowReactive, shallowRef } from 'vue'
import { appEvents } from '@/platform/appEvents'
import { lifecycle, startAddress } from '@/platform/lifecycle'
import { onPaymentReported } from '@/platform/miniProgram'
import { now } from '@/platform/now'
import { getStorage, onStorageChange, removeStorage, setStorage } from '@/platform/storage'
import { isTaskRunning } from '@/platform/browserTabs'
import { homePath, pageStack } from '@/platform/pages'
import { store } from '@/store'
import { asList, asRecord } from '@/utils/shapes'
import type { PaymentDetails } from './results'
import { cancelledText, describeWeixinFailure } from './weixin'
import { addTry, canCancel, isSameThing, isTryOfUser, isReportedPaid, applyEvidence, longestDelay, type Evidence, type Try } from './rules'

export interface Payment extends Try, PaymentDetails {
  reason?: string
  /** True if each query also cancels the order until the server has answered, because the order may reserve a coupon. */
  mustCancel?: boolean
  /** True if the home page has told the user about the success, but the order's own page hasn't. */
  isSaid?: boolean
  /**
   * The address of the page on which the payment began. Only earlier releases have stored it. In March 2027, delete this field. In
   * `isBegunElsewhere`, `visit !== page.visit` is then enough.
   */
  begunOn?: string
}

const key = 'payments'
const stored = shallowRef<Payment[]>()
function storePayments(next: Payment[]) {
  stored.value = next
  setStorage(key, next)
}
/** Converts payments that earlier releases have stored. Delete this function in March 2027. */
function readOldForm(payment: Payment): Payment {
  const { thing, number = '', begunOn } = payment
  return begunOn !== undefined && thing.endsWith(`:${number}:`) ? { ...payment, thing: thing.slice(0, -number.length - 1) } : payment
}
const loadPayments = () => (stored.value = asList<Payment>(getStorage(key)).map(readOldForm))
onStorageChange(key, loadPayments)
/**
 * If the browser shows this page of the app again by "back", the app has missed what others have stored meanwhile. It keeps the payments of
 * its own open pages that are missing there, because they may have succeeded.
 */
lifecycle.on('show', () => {
  const known = stored.value
  if (!known || JSON.stringify(known) === JSON.stringify(loadPayments())) return
  const others = stored.value!
  const isGone = ({ id, visit }: Payment) => !others.some(payment => payment.id === id) && pageStack.some(page => page.visit === visit)
  const gone = known.filter(isGone).map(payment => ({ ...payment, isGone: true }))
  if (gone.length) storePayments([...others, ...gone].sort((one, other) => getStartTime(other) - getStartTime(one)))
})
appEvents.on('userChanged', () => void loadPayments())

/**
 * The latest success that the app has told the user. `from` holds the addresses of the pages before that, and `at` the address after it.
 */
interface ToldSuccess { payment: Payment, from: string[], at: string, time: number }
const toldKey = 'paymentTold'
/** In ms. */
const reloadTime = 5000
/** The orders of these payments may look unpaid for some seconds. */
const toldPayments = shallowReactive<Payment[]>([])
const toldPaymentsFor = (thing: string) => toldPayments.filter(payment => payment.thing.startsWith(thing))
export const countTold = (thing: string) => toldPaymentsFor(thing).length
export const isPaymentTold = ({ thing, number }: { thing: string, number?: string }) =>
  number !== undefined && toldPayments.some(payment => payment.number === number && isSameThing(payment, thing))
export function storeTold(success: Omit<ToldSuccess, 'time'>) {
  toldPayments.push(success.payment)
  setStorage(toldKey, { ...success, time: now() })
  setTimeout(removeStorage, reloadTime, toldKey)
}
onStorageChange(toldKey, () => {
  const { payment } = asRecord<ToldSuccess>(getStorage(toldKey))
  if (payment) toldPayments.push(payment)
})

export function restorePayments(): Payment[] {
  loadPayments()
  const last = getStorage<ToldSuccess>(toldKey)
  const isFresh = last && now() - last.time < 2 * reloadTime
  const isBack = isFresh && last.from.includes(startAddress || `#/${homePath}`) && startAddress !== last.at
  if (isBack) storePayments([last.payment, ...stored.value!])
  removeStorage(toldKey)
  return stored.value!
}
const payments = () => stored.value ?? restorePayments()

/** `thing` is a name or the beginning of several names. */
export const paymentsFor = (thing: string) =>
  payments().filter(payment => isSameThing(payment, thing) && isTryOfUser(payment, store.userInfo.userId))

export function beginPayment(details: Omit<Payment, 'id' | 'user' | 'stage' | 'patience'>) {
  const id = `${now()}-${Math.random().toString(36).slice(2)}`
  storePayments(addTry(payments(), { ...details, id, user: store.userInfo.userId }))
  return id
}

/** The id of a try starts with its time in ms. */
export const getStartTime = ({ id }: Pick<Payment, 'id'>) => Number.parseInt(id, 10)

export const isRecent = (payment: Payment) => now() - getStartTime(payment) < longestDelay
/** Orders of different kinds may have the same number. */
const triesFor = (kind: string, number: string) => paymentsFor(`${kind}:`).filter(payment => payment.number === number)
/** The order's record may not show the payment yet. */
export const isKnownPaid = (kind: string, number: string) =>
  isPaymentTold({ thing: `${kind}:`, number }) || triesFor(kind, number).some(isReportedPaid)
/** The order's record may show a payment up to an hour late. */
export const mayBePaid = (kind: string, number: string) =>
  isKnownPaid(kind, number) || triesFor(kind, number).some(isRecent)

/**
 * Cancelling an order ends all its payments, so an earlier try may not cancel it while the user may still want a later one. The latest try
 * comes first.
 */
export function mayCancelOrder({ id, thing, number }: Payment) {
  const tries = paymentsFor(thing).filter(payment => payment.number === number)
  const index = tries.findIndex(payment => payment.id === id)
  return index >= 0 && tries.slice(0, index).every(({ mustCancel }) => mustCancel)
}

export const findPayment = (id: string) => payments().find(payment => payment.id === id)

export function recordEvidence(id: string, evidence: Evidence, { number, ...more }: Partial<Payment> = {}) {
  const next = applyEvidence(payments(), id, evidence, number)
  storePayments(next.map(payment => payment.id === id ? { ...payment, ...more } : payment))
  return findPayment(id)
}
/** The phone keeps the failure, because the user may have left the page before the result is known. */
export const storeReportedFailure = (id: string, reportedFailure: string) =>
  storePayments(payments().map(payment => payment.id === id ? { ...payment, reportedFailure } : payment))
export const storeMustCancel = (id: string, mustCancel: boolean) =>
  storePayments(payments().map(payment => payment.id === id ? { ...payment, mustCancel } : payment))

export const endPayments = (kind: string, number: string) => triesFor(kind, number).forEach(({ id }) => recordEvidence(id, 'closed'))

// WeChat reports how a payment has ended, but not for which order, so the app assumes the latest payment that was opened there.
onPaymentReported(({ mp_pay_status: status, mp_pay_msg: reason }) => {
  const opened = payments().find(canCancel)
  if (!opened) return
  if (status === 'success') recordEvidence(opened.id, 'taken')
  if (status === 'cancel') storeReportedFailure(opened.id, cancelledText)
  if (status === 'fail') storeReportedFailure(opened.id, describeWeixinFailure(reason))
})

export const nameOfCall = (thing: string) => `pay ${thing}`

/** If a tab was closed or reloaded during a call, the answer can't arrive any more. */
export async function endAbandonedCalls(some: Payment[]) {
  for (const { id, thing } of some.filter(({ stage }) => stage === 'calling')) {
    if (!await isTaskRunning(nameOfCall(thing))) recordEvidence(id, 'unanswered')
  }
}

export const forgetPayments = (thing: string) => storePayments(payments().filter(payment => !payment.thing.startsWith(thing)))
