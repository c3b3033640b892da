/** Cancels unpaid orders whose number, or whose cancellation, got lost with the server's answer. */
import { isUnanswered } from '@/api/failures'
import { now } from '@/platform/now'
import { getStorage, setStorage } from '@/platform/storage'
import { userKey } from '@/store/userKey'
import { asList } from '@/utils/shapes'
import { paymentsFor } from './ledger'
import type { PaymentQueries } from './queryPayments'
import type { PaymentDetails } from './results'
import type { Try } from './rules'

interface LostCall {
  thing: string
  details: PaymentDetails
  /** The numbers of the orders that existed before the payment. */
  before: string[]
  /** In ms. */
  time: number
}

/** In ms. After that, a new order in the list may well have been made on another phone. */
const longestSearch = 3600 * 1000

/**
 * If the answer to a payment gets lost, so does the number of the new order. The order may reserve a coupon, so it is cancelled if it's
 * unpaid. The app recognises it by the orders that existed before. The phone remembers the call until the server has answered.
 */
export function trackLostOrders(thing: string, details: PaymentDetails, { listOrders, onCancelOrder }: Partial<PaymentQueries>) {
  // The key is read now, because another user may have signed in when the call ends.
  const key = userKey('lostOrders')
  const readCalls = () => asList<LostCall>(getStorage(key)).filter(({ time }) => now() - time < longestSearch)

  async function cancelOrdersOf(call: LostCall) {
    const orders = await listOrders?.(call.details) ?? []
    const tries = paymentsFor(thing)
    // The order of a running call has no known number yet.
    if (tries.some(({ stage }) => stage === 'calling')) return
    const known = [...call.before, ...tries.map(({ number }) => number)]
    const lost = orders.filter(({ number, isPaid }) => !isPaid && !known.includes(number))
    await Promise.all(lost.map(({ number }) => onCancelOrder?.({ ...call.details, outTradeNo: number }).catch((error) => {
      if (isUnanswered(error)) throw error
    })))
    setStorage(key, readCalls().filter(({ time }) => time !== call.time))
  }

  return {
    /** Without this list, the app couldn't recognise a new order whose number got lost with the answer. */
    async listNumbersBefore(way: Try['way']) {
      const orders = await listOrders?.(details).catch((error) => { if (way === 'balance') throw error })
      return orders?.map(({ number }) => number)
    },
    /** Call this function if the payment, or the cancellation of its order, gets no answer. */
    noteLostCall: (before: string[]) => setStorage(key, [...readCalls(), { thing, details, before, time: now() }]),
    async cancelLostOrders() {
      await Promise.all(readCalls().filter(call => call.thing === thing).map(call => cancelOrdersOf(call).catch(() => {})))
    },
  }
}
