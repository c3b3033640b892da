/** Cancels unpaid orders whose number, or whose cancellation, got lost with the server's answer. */
import { isUnanswered } from '@/api/failures'
import dayjs from '@/platform/dayjs'
import { now } from '@/platform/now'
import { getStorage, setStorage } from '@/platform/storage'
import { userKey } from '@/store/userKey'
import { asList } from '@/utils/shapes'
import { endAbandonedCalls, isPaymentTold, paymentsFor } from './ledger'
import type { PaymentQueries } from './queryPayments'
import type { PaymentDetails } from './results'
import type { ListedOrder, Try } from './rules'

interface LostCall {
  thing: string
  details: PaymentDetails
  /** The numbers of the orders that existed before the payment. */
  before: string[]
  /** In ms. */
  time: number
}

/** In ms. The server needs less time to make the order of a call. A later order was made on another phone. */
const longestCall = 60 * 1000
/** In ms. The search may last this long, because users can't pay a lost order in another way. */
const longestSearch = 7 * 24 * 3600 * 1000
const isMadeLater = ({ createTime }: ListedOrder, { time }: LostCall) => dayjs(createTime || null).valueOf() > time + longestCall

/**
 * If the answer to a payment gets lost, so does the number of the new order. The order may reserve a coupon, so it is cancelled if it's
 * unpaid. The app recognises it by the orders that existed before. The phone remembers the call until the server has answered.
 */
export function trackLostOrders(thing: string, details: PaymentDetails, { listOrders, onCancelOrder }: Partial<PaymentQueries>) {
  // The key is read now, because another user may have signed in when the call ends.
  const key = userKey('lostOrders')
  const readCalls = () => asList<LostCall>(getStorage(key)).filter(({ time }) => now() - time < longestSearch)
  const forgetCall = ({ time }: LostCall) => setStorage(key, readCalls().filter(call => call.time !== time))

  async function cancelOrdersOf(call: LostCall) {
    await endAbandonedCalls(paymentsFor(thing))
    const orders = await listOrders?.(call.details) ?? []
    const tries = paymentsFor(thing)
    // The user may just be paying an order whose number isn't known yet.
    if (tries.some(({ number }) => !number)) return
    const known = [...call.before, ...tries.map(({ number }) => number)]
    // The list may show a paid order as unpaid for some seconds.
    const isPaid = (order: ListedOrder) => order.isPaid || isPaymentTold(thing, order.number)
    const lost = orders.filter(order => !isPaid(order) && !known.includes(order.number) && !isMadeLater(order, call))
    await Promise.all(lost.map(({ number }) => onCancelOrder?.({ ...call.details, number }).catch((error) => {
      if (isUnanswered(error)) throw error
    })))
    // A slow server may still make the order.
    if (lost.length || now() - call.time > longestCall) forgetCall(call)
  }

  return {
    /** Without this list, the app couldn't recognise a new order whose number got lost with the answer. */
    async listNumbersBefore(way: Try['way']) {
      // An unpaid order that can't be cancelled needn't be found.
      if (way === 'app' && !onCancelOrder) return
      const orders = await listOrders?.(details).catch((error) => { if (way === 'balance') throw error })
      return orders?.map(({ number }) => number)
    },
    /**
     * Call this function before the payment is sent, because the app may close before the answer, and the returned one after the answer.
     * Also call it if the payment, or the cancellation of its order, gets no answer.
     */
    noteLostCall(before: string[]) {
      const call: LostCall = { thing, details, before, time: now() }
      setStorage(key, [...readCalls(), call])
      return () => forgetCall(call)
    },
    async cancelLostOrders() {
      await Promise.all(readCalls().filter(call => call.thing === thing).map(call => cancelOrdersOf(call).catch(() => {})))
    },
  }
}
