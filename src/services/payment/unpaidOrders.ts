/**
 * Remembers the orders that each user has made on this phone, until they are paid, cancelled, or too old. Forms ask about them, even after
 * a restart of the app.
 */
import { now } from '@/platform/now'
import { getStorage, setStorage } from '@/platform/storage'
import { userKey } from '@/store/userKey'
import { asList } from '@/utils/shapes'

interface UnpaidOrder {
  /** The name of the kind of orders, such as "venue:A". */
  kind: string
  /** The id of the venue, the service or the card, or else its name. */
  thing?: string
  /** All numbers of the order. Payments usually have the first one. The list is empty until the server has answered. */
  numbers: string[]
  /** What the user has chosen, such as "邻里会客厅 2027-01-01 09:00-10:00". */
  text: string
  /** In yuan. */
  amount: number
  /** In ms. */
  payableUntil: number
}

const hour = 3600 * 1000
/** The server says how long an order can be paid. Until the app knows that, it assumes an hour. */
export const assumedTimeToPay = hour
/** The app no longer queries payments that are older than three days. */
const longestStay = 72 * hour

const key = () => userKey('unpaidOrders')
const readOrders = () => asList<UnpaidOrder>(getStorage(key())).filter(({ payableUntil }) => now() - payableUntil < longestStay)
const storeOrders = (orders: UnpaidOrder[]) => setStorage(key(), orders.slice(0, 20))

/** The newest order comes first. */
export const listRememberedOrders = (wantedKind: string) => readOrders().filter(({ kind }) => kind === wantedKind)

/**
 * Call this function when the user has cancelled the order, or reads that it is paid. Without `numbers`, it forgets the order whose number
 * is unknown. Each kind has at most one, because the app couldn't find an earlier one.
 */
export function forgetOrder(kind: string, numbers: string[] = []) {
  const isMeant = (order: UnpaidOrder) => numbers.length ? order.numbers.some(number => numbers.includes(number)) : !order.numbers.length
  const orders = readOrders()
  const others = orders.filter(order => order.kind !== kind || !isMeant(order))
  if (others.length < orders.length) storeOrders(others)
}

/** Call this function before the order is sent, and again when the server has answered. */
export function rememberOrder(order: UnpaidOrder) {
  forgetOrder(order.kind, order.numbers)
  storeOrders([order, ...readOrders()])
}
