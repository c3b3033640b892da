/**
 * Stores each try to pay on the phone, so that it isn't lost when the app is closed. A try is stored before its call is sent, and removed
 * when the user has read the result. `rules.ts` decides how new evidence changes a try.
 */
import { shallowReactive, shallowRef } from 'vue'
import { appEvents } from '@/platform/appEvents'
import { startAddress } from '@/platform/lifecycle'
import { onPaymentReported } from '@/platform/miniProgram'
import { now } from '@/platform/now'
import { getStorage, onStorageChange, removeStorage, setStorage } from '@/platform/storage'
import { isTaskRunning } from '@/platform/browserTabs'
import { homePath } from '@/platform/pages'
import { store } from '@/store'
import { asList, asRecord } from '@/utils/shapes'
import type { PaymentDetails } from './results'
import { addTry, canCancel, isSameThing, isTryOfUser, isReportedPaid, applyEvidence, type Evidence, type Try } from './rules'

/** A try to pay, with the data that the app needs to report its result. */
export interface Payment extends Try, PaymentDetails {
  /** The server's reason, if it has refused. */
  reason?: string
  /** The home page has reported the success. The order's own page still has to show it. */
  isSaid?: boolean
}

const key = 'payments'
const kept = shallowRef<Payment[]>()
function storePayments(next: Payment[]) {
  kept.value = next
  setStorage(key, next)
}
/**
 * Reads tries that an earlier release has stored. It added the order's number to `thing`; this function removes the number. Delete it in
 * March 2027.
 */
function readOldForm({ begunOn, ...payment }: Payment & { begunOn?: string }): Payment {
  const { thing, number = '' } = payment
  return begunOn !== undefined && thing.endsWith(`:${number}:`) ? { ...payment, thing: thing.slice(0, -number.length - 1) } : payment
}
const read = () => (kept.value = asList<Payment>(getStorage(key)).map(readOldForm))
onStorageChange(key, read)
appEvents.on('userChanged', () => void read()) // when a user deletes their account, their payments are deleted too

/** The success that the app has reported last. `from` has the addresses of the pages before it, `at` is the address afterwards. */
interface ReportedSuccess { payment: Payment, from: string[], at: string, time: number }
const toldKey = 'paymentTold'
/** In ms. If the app is reloaded within this time after a success, the browser may show the page before the success again. */
const reloadTime = 5000
/** The payments whose success the app has reported since it started. Their orders may show it some seconds later. */
const announcedPayments = shallowReactive<Pick<Payment, 'thing' | 'number'>[]>([])
export const countAnnounced = (thing: string) => announcedPayments.filter(told => told.thing === thing).length
/** Whether the app has already reported that this order is paid. The order's record may not show it yet. */
export const isOrderAnnounced = (thing: string, orderId?: string) =>
  orderId !== undefined && announcedPayments.some(told => told.number === orderId && isSameThing(told, thing))
export function storeAnnounced(told: Omit<ReportedSuccess, 'time'>) {
  announcedPayments.push(told.payment)
  setStorage(toldKey, { ...told, time: now() })
  setTimeout(removeStorage, reloadTime, toldKey)
}
// Another tab has reported a success. It counts as reported in this tab too.
onStorageChange(toldKey, () => {
  const { payment } = asRecord<ReportedSuccess>(getStorage(toldKey))
  if (payment) announcedPayments.push(payment)
})

/** Reads the payments that were stored before the app started. */
export function readPayments(): Payment[] {
  read()
  // If the app was reloaded just when the success opened, the browser shows the page before it. Then the success is reported again.
  const told = getStorage<ReportedSuccess>(toldKey)
  const isFresh = told && now() - told.time < 2 * reloadTime
  const isBack = isFresh && told.from.includes(startAddress || `#/${homePath}`) && startAddress !== told.at
  if (isBack) storePayments([told.payment, ...kept.value!])
  removeStorage(toldKey)
  return kept.value!
}
const payments = () => kept.value ?? readPayments()

/** The user's tries to pay for a thing, or for all things whose names begin with this text. The latest comes first. */
export const paymentsFor = (thing: string) =>
  payments().filter(known => isSameThing(known, thing) && isTryOfUser(known, store.userInfo.userId))

export function beginPayment(own: Omit<Payment, 'id' | 'user' | 'stage' | 'patience'>) {
  const id = `${now()}-${Math.random().toString(36).slice(2)}`
  storePayments(addTry(payments(), { ...own, id, user: store.userInfo.userId }))
  return id
}

/** The time at which a try has begun, in ms. The try's id starts with it. */
export const getStartTime = ({ id }: Payment) => Number.parseInt(id, 10)

/** In ms. A provider may report a payment this much later than it was made. */
const longestDelay = 3600 * 1000
/** Finds the tries for an order. The kind is needed too, since orders of different kinds may have the same number. */
const triesFor = (kind: string, orderId: string) => paymentsFor(`${kind}:`).filter(({ number }) => number === orderId)
/** Whether the phone knows that this order is paid. The order's record may not show it yet. */
export const isKnownPaid = (kind: string, orderId: string) =>
  isOrderAnnounced(`${kind}:`, orderId) || triesFor(kind, orderId).some(isReportedPaid)
/** Whether the user may have paid this order from this phone within the last hour. */
export const mayBePaid = (kind: string, orderId: string) =>
  isKnownPaid(kind, orderId) || triesFor(kind, orderId).some(known => now() - getStartTime(known) < longestDelay)

export const findPayment = (id: string) => payments().find(known => known.id === id)

/** Updates a try after new evidence. Returns the changed try, or nothing if the try is over. */
export function recordEvidence(id: string, is: Evidence, { number, ...more }: Partial<Payment> = {}) {
  const next = applyEvidence(payments(), id, is, number)
  storePayments(next.map(known => known.id === id ? { ...known, ...more } : known))
  return findPayment(id)
}

/** Ends the tries for an order that was cancelled: nobody can pay it any more. */
export const endPayments = (kind: string, orderId: string) => triesFor(kind, orderId).forEach(({ id }) => recordEvidence(id, 'closed'))

onPaymentReported(() => {
  const taken = payments().find(canCancel)
  if (taken) recordEvidence(taken.id, 'taken')
})

/** The name under which a payment's call runs. By this name other tabs can see that it is still running. */
export const nameOfCall = (thing: string) => `pay ${thing}`

/** Marks calls as unanswered if their tab was closed or the app has started again: their answers can't arrive any more. */
export async function endAbandonedCalls(some: Payment[]) {
  for (const { id, thing } of some.filter(({ stage }) => stage === 'calling')) {
    if (!await isTaskRunning(nameOfCall(thing))) recordEvidence(id, 'unanswered')
  }
}

/** Deletes the tries for a thing from the phone. */
export const forgetPayments = (thing: string) => storePayments(payments().filter(known => !known.thing.startsWith(thing)))
