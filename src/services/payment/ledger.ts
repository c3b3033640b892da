/**
 * The tries to pay, as the phone keeps them: from before their call leaves, through a reload and the end of the app, until the
 * user has read how they ended. Several watch the same one; what it is worth, the rules alone decide.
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
import { begin, canGiveUp, isFor, isOwn, isTaken, learn, type Evidence, type Try } from './rules'

/** A try with what its end needs. */
export interface Payment extends Try, PaymentDetails {
  /** What the service has said, if it refused. */
  reason?: string
  /** The user has read at the home that it is paid; its own page still has to tell it. */
  isSaid?: boolean
}

const key = 'payments'
const kept = shallowRef<Payment[]>()
function keep(next: Payment[]) {
  kept.value = next
  setStorage(key, next)
}
/**
 * An earlier release named what is paid for by the order that a try had made, and kept the address of the page instead of the
 * visit to it. What is open since then may be for anything of its kind, as its shortened name says.
 */
function renamed({ begunOn, ...payment }: Payment & { begunOn?: string }): Payment {
  const { thing, number = '' } = payment
  return begunOn !== undefined && thing.endsWith(`:${number}:`) ? { ...payment, thing: thing.slice(0, -number.length - 1) } : payment
}
const read = () => (kept.value = asList<Payment>(getStorage(key)).map(renamed))
onStorageChange(key, read)
appEvents.on('userChanged', () => void read()) // whose account is gone has none left

/** What was told last, and where: the address that the browser still shows may be that of a page just closed. */
interface Told { payment: Payment, from: string[], at: string, time: number }
const toldKey = 'paymentTold'
/** So long, in ms, a reload may still find that address. */
const shortly = 5000
/** What was told to be paid in this run of the app: the service may say it of its order some seconds later. */
const toldPayments = shallowReactive<Pick<Payment, 'thing' | 'number'>[]>([])
export const countTold = (thing: string) => toldPayments.filter(told => told.thing === thing).length
/** Nobody pays the same order twice, whatever its record still says. */
export const isOrderTold = (thing: string, orderId?: string) =>
  orderId !== undefined && toldPayments.some(told => told.number === orderId && isFor(told, thing))
export function rememberTold(told: Omit<Told, 'time'>) {
  toldPayments.push(told.payment)
  setStorage(toldKey, { ...told, time: now() })
  setTimeout(removeStorage, shortly, toldKey)
}
// Another tab has told it: here, too, it is paid.
onStorageChange(toldKey, () => {
  const { payment } = asRecord<Told>(getStorage(toldKey))
  if (payment) toldPayments.push(payment)
})

/** The first to ask finds what the app's former run has left. */
export function readPayments(): Payment[] {
  read()
  // A reload just as the page of the success was opening has brought the user back to the one before: it is told again.
  const told = getStorage<Told>(toldKey)
  const isFresh = told && now() - told.time < 2 * shortly
  if (isFresh && told.from.includes(startAddress || `#/${homePath}`) && startAddress !== told.at) keep([told.payment, ...kept.value!])
  removeStorage(toldKey)
  return kept.value!
}
const payments = () => kept.value ?? readPayments()

/** Those of the signed-in user for one thing, or for all that begin alike; the latest comes first. */
export const paymentsFor = (thing: string) => payments().filter(known => isFor(known, thing) && isOwn(known, store.userInfo.userId))

export function beginPayment(own: Omit<Payment, 'id' | 'user' | 'stage' | 'patience'>) {
  const id = `${now()}-${Math.random().toString(36).slice(2)}`
  keep(begin(payments(), { ...own, id, user: store.userInfo.userId }))
  return id
}

/** When it was begun, in ms: its id says so. */
export const begunAt = ({ id }: Payment) => Number.parseInt(id, 10)

/** So late, in ms, a provider may still tell of money that was paid in time. Nobody keeps an order for longer that wasn't. */
const latest = 3600 * 1000
/** Only its kind tells an order from others. */
const triesFor = (kind: string, orderId: string) => paymentsFor(`${kind}:`).filter(({ number }) => number === orderId)
/** The phone knows that this order is paid, whatever its record still says. */
export const isKnownPaid = (kind: string, orderId: string) => isOrderTold(`${kind}:`, orderId) || triesFor(kind, orderId).some(isTaken)
/** Somebody may have paid this order from here just now: their payment app hasn't said that they haven't. */
export const mayBePaid = (kind: string, orderId: string) =>
  isKnownPaid(kind, orderId) || triesFor(kind, orderId).some(known => now() - begunAt(known) < latest)

export const findPayment = (id: string) => payments().find(known => known.id === id)

/** Takes down what is said of a try, and answers what is known of it now: nothing when it is over. */
export function note(id: string, is: Evidence, { number, ...more }: Partial<Payment> = {}) {
  const next = learn(payments(), id, is, number)
  keep(next.map(known => known.id === id ? { ...known, ...more } : known))
  return findPayment(id)
}

/** The service has given up this order: nobody can pay it any more, and the phone stops asking for its payment. */
export const endPayments = (kind: string, orderId: string) => triesFor(kind, orderId).forEach(({ id }) => note(id, 'closed'))

onPaidAnswer(() => {
  const taken = payments().find(canGiveUp)
  if (taken) note(taken.id, 'taken')
})

/** The service is called under this name, so that another tab knows of it. */
export const callOf = (thing: string) => `pay ${thing}`

/** Nobody hears the answers to calls any more that a former run of the app has left, or a tab that is closed. */
export async function endLeftCalls(some: Payment[]) {
  for (const { id, thing } of some.filter(({ stage }) => stage === 'calling')) {
    if (!await isRunning(callOf(thing))) note(id, 'unanswered')
  }
}

/** For what belongs to somebody else's order, which the app can't ask for. */
export const forgetPayments = (thing: string) => keep(payments().filter(known => !known.thing.startsWith(thing)))
