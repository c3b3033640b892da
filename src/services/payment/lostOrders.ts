/** Cancels unpaid orders that hold a coupon, and whose number, or whose cancellation, got lost with the server's answer. */
import { isUnanswered } from '@/api/failures'
import dayjs from '@/platform/dayjs'
import { now } from '@/platform/now'
import { getStorage, setStorage } from '@/platform/storage'
import { userKey } from '@/store/userKey'
import { asList } from '@/utils/shapes'
import { endAbandonedCalls, getStartTime, isPaymentTold, paymentsFor, type Payment } from './ledger'
import type { PaymentQueries } from './queryPayments'
import type { PaymentDetails } from './results'
import type { ListedOrder } from './rules'

interface LostCall {
  thing: string
  details: PaymentDetails
  /** When the app called the server, in ms. */
  time: number
  /** When the server's refusal came, in ms. It is missing if no answer has come. */
  refusedAt?: number
  /**
   * The numbers of the orders that existed before. Only releases up to 1 January 2027 have stored them, and their `time` is that of the
   * failure. In March 2027, delete this field. In `isMadeByCall`, `delay` is then always compared with `-clockDifference`.
   */
  before?: string[]
}

/** In ms. The app waits less for an answer. An order that was made later comes from another phone, where the user may just be paying it. */
const longestCall = 25 * 1000
/** In ms. After this time, nothing becomes of the call any more. */
const longestDelay = 60 * 1000
/** In ms. The clock that writes an order's `createTime` may be behind the one from which the app learns the time. */
const clockDifference = 10 * 1000
/**
 * In ms. A refused call has seldom made an order, and the user may just be paying another one on a second phone. So this is only what can't
 * be avoided: the server writes the time without fractions of a second, and the app's clock may be a second ahead.
 */
const leastDifference = 2000
/** In ms. The search may last this long, because users can't pay a lost order in another way. */
const longestSearch = 7 * 24 * 3600 * 1000

/** An order without `createTime` may be much older or newer. */
function isMadeByCall({ number, createTime }: ListedOrder, { time, refusedAt, before }: LostCall) {
  const delay = dayjs(createTime || null).valueOf() - time
  if (refusedAt) return delay >= -leastDifference && delay <= refusedAt - time
  return !before?.includes(number) && delay >= -(before ? longestCall : clockDifference) && delay <= longestCall
}
/** Such a payment may be for one of the listed orders. From the balance, the server takes the money at once or never. */
const mayPayOtherOrder = (payment: Payment) =>
  !payment.number && !(payment.way === 'balance' && payment.stage === 'unanswered' && now() - getStartTime(payment) > longestDelay)

/**
 * If the answer to a payment gets lost, so does the number of the new order, which may hold the user's coupon. So the phone remembers the
 * call until it knows what has become of the order, and cancels the unpaid orders with a coupon that were made at that time.
 */
export function trackLostOrders(thing: string, details: PaymentDetails, { listOrders, onCancelOrder }: Partial<PaymentQueries>) {
  // The key is read now, because another user may have signed in when the call ends.
  const key = userKey('lostOrders')
  const readCalls = () => asList<LostCall>(getStorage(key)).filter(({ time }) => now() - time < longestSearch)
  function forgetCall(time: number) {
    if (readCalls().some(call => call.time === time)) setStorage(key, readCalls().filter(call => call.time !== time))
  }

  /** All calls have the same details, so that their orders are in the same list. */
  async function cancelOrdersOf(calls: LostCall[]) {
    const [{ details }] = calls
    await endAbandonedCalls(paymentsFor(thing))
    const orders = await listOrders?.(details) ?? []
    const tries = paymentsFor(thing)
    if (tries.some(mayPayOtherOrder)) return
    // The list may show a paid order as unpaid for some seconds.
    const isPaid = ({ isPaid, number }: ListedOrder) => isPaid || isPaymentTold({ thing, number })
    const isKnown = (order: ListedOrder) => tries.some(({ number }) => number === order.number)
    const isLost = (order: ListedOrder) => calls.some(call => isMadeByCall(order, call))
    const lost = orders.filter(order => order.hasCoupon && !isPaid(order) && !isKnown(order) && isLost(order))
    await Promise.all(lost.map(({ number }) => onCancelOrder?.({ ...details, number }).catch((error) => {
      if (isUnanswered(error)) throw error
    })))
    for (const call of calls) {
      // A slow server may still make the order.
      if (lost.some(order => isMadeByCall(order, call)) || now() - call.time > longestDelay) forgetCall(call.time)
    }
  }

  return {
    /** Call this function before the payment is sent, because the app may close before the answer. */
    noteCall: (time: number) => setStorage(key, [...readCalls(), { thing, details, time } satisfies LostCall]),
    noteRefusal: (time: number) => setStorage(key, readCalls().map(call => call.time === time ? { ...call, refusedAt: now() } : call)),
    /**
     * Call this function when the phone has stored the new order's number, or the server has answered its cancellation. A refusal of the
     * payment proves nothing, because the network may have sent the call twice.
     */
    forgetCall,
    async cancelLostOrders() {
      const calls = readCalls().filter(call => call.thing === thing)
      const textOf = ({ details }: LostCall) => JSON.stringify(details)
      await Promise.all([...new Set(calls.map(textOf))].map(text =>
        cancelOrdersOf(calls.filter(call => textOf(call) === text)).catch(() => {})))
    },
  }
}
