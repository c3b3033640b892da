/** Cancels unpaid orders whose number got lost with the server's answer. */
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
  /** The numbers of the orders that existed before the call. */
  before: string[]
  /** In ms. */
  time: number
}

const longestStay = 3600 * 1000
const key = () => userKey('lostOrders')
const readCalls = () => asList<LostCall>(getStorage(key())).filter(({ time }) => now() - time < longestStay)

/**
 * If the answer to a payment gets lost, so does the number of the new order. The order may reserve a coupon, so it is cancelled if it's
 * unpaid. The app recognises it by the orders that existed before. The phone remembers the call until the server has answered.
 */
export function trackLostOrders(thing: string, details: PaymentDetails, { listOrders, onCancelOrder }: Partial<PaymentQueries>) {
  async function cancelNewOrders({ details, before, time }: LostCall) {
    const listed = await listOrders?.(details) ?? []
    const tries = paymentsFor(thing)
    // The order of a running call has no known number yet.
    if (tries.some(({ stage }) => stage === 'calling')) return
    const known = [...before, ...tries.map(({ number }) => number)]
    const unpaid = listed.filter(({ number, isPaid }) => !isPaid && !known.includes(number))
    await Promise.all(unpaid.map(({ number }) => onCancelOrder?.({ ...details, outTradeNo: number }).catch((error) => {
      if (isUnanswered(error)) throw error
    })))
    setStorage(key(), readCalls().filter(call => call.time !== time))
  }

  return {
    /** Without this list, the app couldn't recognise a new order whose number got lost with the answer. */
    async listNumbersBefore(way: Try['way']) {
      const orders = await listOrders?.(details).catch((error) => { if (way === 'balance') throw error })
      return orders?.map(({ number }) => number)
    },
    noteLostCall: (before: string[]) => setStorage(key(), [...readCalls(), { thing, details, before, time: now() }]),
    async cancelLostOrders() {
      await Promise.all(readCalls().filter(call => call.thing === thing).map(call => cancelNewOrders(call).catch(() => {})))
    },
  }
}
