/**
 * Stores the tries to pay on the phone: from before their call is sent until the user has read how they have ended, also over a
 * reload or the end of the app. `rules.ts` alone decides what a new piece of evidence changes.
 */
import { shallowReactive, shallowRef } from 'vue'
import { appEvents } from '@/platform/appEvents'
import { startAddress } from '@/platform/lifecycle'
import { onPaidAnswer } from '@/platform/miniProgram'
import { now } from '@/platform/now'
import { getStorage, onStorageChange, removeStorage, setStorage } from '@/platform/storage'
import { isRunning } from '@/platform/tabs'
import { homePath } from '@/platform/pages'
import { store } from '@/store'
import { asList, asRecord } from '@/utils/shapes'
import type { PaymentDetails } from './results'
import { addTry, canGiveUp, isFor, isTryOf, isTaken, applyEvidence, type Evidence, type Try } from './rules'

/** A try to pay, with all that its end needs. */
export interface Payment extends Try, PaymentDetails {
  /** The service's reason, if it has refused. */
  reason?: string
  /** The user has read on the home page that it is paid. Its own page still has to show it. */
  isSaid?: boolean
}

const key = 'payments'
const kept = shallowRef<Payment[]>()
function storePayments(next: Payment[]) {
  kept.value = next
  setStorage(key, next)
}
/**
 * An earlier release put the order's number into the name of the thing, and stored the page's address instead of its visit. Without
 * the number such a try may be for anything of its kind. Drop this in March 2027.
 */
function renamed({ begunOn, ...payment }: Payment & { begunOn?: string }): Payment {
  const { thing, number = '' } = payment
  return begunOn !== undefined && thing.endsWith(`:${number}:`) ? { ...payment, thing: thing.slice(0, -number.length - 1) } : payment
}
const read = () => (kept.value = asList<Payment>(getStorage(key)).map(renamed))
onStorageChange(key, read)
appEvents.on('userChanged', () => void read()) // a closed account has no payments left

/** The success that the user was told last, and the addresses of the pages around it. */
interface Told { payment: Payment, from: string[], at: string, time: number }
const toldKey = 'paymentTold'
/** For this time, in ms, a reload may still lead to the page before the success. */
const shortly = 5000
/** The payments whose success the user has read in this run of the app. Their orders may say so some seconds later. */
const announcedPayments = shallowReactive<Pick<Payment, 'thing' | 'number'>[]>([])
export const countAnnounced = (thing: string) => announcedPayments.filter(told => told.thing === thing).length
/** Whether the user has been told that this order is paid, whatever its record still says. */
export const isOrderAnnounced = (thing: string, orderId?: string) =>
  orderId !== undefined && announcedPayments.some(told => told.number === orderId && isFor(told, thing))
export function storeAnnounced(told: Omit<Told, 'time'>) {
  announcedPayments.push(told.payment)
  setStorage(toldKey, { ...told, time: now() })
  setTimeout(removeStorage, shortly, toldKey)
}
// A payment that was reported in another tab is paid here too.
onStorageChange(toldKey, () => {
  const { payment } = asRecord<Told>(getStorage(toldKey))
  if (payment) announcedPayments.push(payment)
})

/** Reads what the app's former run has left. */
export function readPayments(): Payment[] {
  read()
  // The page was reloaded just as the success opened, and shows the page before again: the success is shown once more.
  const told = getStorage<Told>(toldKey)
  const isFresh = told && now() - told.time < 2 * shortly
  const isBack = isFresh && told.from.includes(startAddress || `#/${homePath}`) && startAddress !== told.at
  if (isBack) storePayments([told.payment, ...kept.value!])
  removeStorage(toldKey)
  return kept.value!
}
const payments = () => kept.value ?? readPayments()

/** The user's tries to pay for a thing, or for all things whose names begin with this text. The latest comes first. */
export const paymentsFor = (thing: string) => payments().filter(known => isFor(known, thing) && isTryOf(known, store.userInfo.userId))

export function beginPayment(own: Omit<Payment, 'id' | 'user' | 'stage' | 'patience'>) {
  const id = `${now()}-${Math.random().toString(36).slice(2)}`
  storePayments(addTry(payments(), { ...own, id, user: store.userInfo.userId }))
  return id
}

/** The time at which a try was begun, in ms. It stands in its id. */
export const begunAt = ({ id }: Payment) => Number.parseInt(id, 10)

/** For this time, in ms, a provider may still report a payment that was made in time. */
const latest = 3600 * 1000
/** Orders of different kinds may have the same number. */
const triesFor = (kind: string, orderId: string) => paymentsFor(`${kind}:`).filter(({ number }) => number === orderId)
/** Whether the phone knows that this order is paid, whatever its record still says. */
export const isKnownPaid = (kind: string, orderId: string) => isOrderAnnounced(`${kind}:`, orderId) || triesFor(kind, orderId).some(isTaken)
/** Whether the user may have paid this order from this phone just now. */
export const mayBePaid = (kind: string, orderId: string) =>
  isKnownPaid(kind, orderId) || triesFor(kind, orderId).some(known => now() - begunAt(known) < latest)

export const findPayment = (id: string) => payments().find(known => known.id === id)

/** Stores a new piece of evidence about a try. Returns the try as it is now, or nothing if it is over. */
export function recordEvidence(id: string, is: Evidence, { number, ...more }: Partial<Payment> = {}) {
  const next = applyEvidence(payments(), id, is, number)
  storePayments(next.map(known => known.id === id ? { ...known, ...more } : known))
  return findPayment(id)
}

/** Ends the tries for an order that was cancelled: nobody can pay it any more. */
export const endPayments = (kind: string, orderId: string) => triesFor(kind, orderId).forEach(({ id }) => recordEvidence(id, 'closed'))

onPaidAnswer(() => {
  const taken = payments().find(canGiveUp)
  if (taken) recordEvidence(taken.id, 'taken')
})

/** The name under which a call runs, so that other tabs know of it. */
export const nameOfCall = (thing: string) => `pay ${thing}`

/** Ends the calls of a former run of the app or of a closed tab: nobody will hear their answers. */
export async function endLeftCalls(some: Payment[]) {
  for (const { id, thing } of some.filter(({ stage }) => stage === 'calling')) {
    if (!await isRunning(nameOfCall(thing))) recordEvidence(id, 'unanswered')
  }
}

/** Forgets the tries for a thing. The app can't query orders that belong to somebody else. */
export const forgetPayments = (thing: string) => storePayments(payments().filter(known => !known.thing.startsWith(thing)))
