/** Cancels unpaid orders whose number got lost with the server's answer. */
import type { PaymentQueries } from './queryPayments'
import type { PaymentDetails } from './results'
import type { Try } from './rules'

/**
 * If the answer to a payment gets lost, so does the number of the new order. The order may reserve a coupon, so it is cancelled if it's
 * unpaid. The app recognises it by the orders that existed before.
 */
export function trackLostOrders(details: PaymentDetails, { listOrders, onCancelOrder }: Partial<PaymentQueries>) {
  /** The orders that existed before a call without an answer. */
  let ordersBeforeLostCall: string[] | undefined

  async function cancelNewOrders() {
    const before = ordersBeforeLostCall
    ordersBeforeLostCall = undefined
    if (!before || !onCancelOrder) return
    const unpaid = (await listOrders?.(details) ?? []).filter(({ number, isPaid }) => !isPaid && !before.includes(number))
    await Promise.all(unpaid.map(({ number }) => onCancelOrder({ ...details, outTradeNo: number })))
  }

  return {
    /** Without this list, the app couldn't recognise a new order whose number got lost with the answer. */
    async listNumbersBefore(way: Try['way']) {
      const orders = await listOrders?.(details).catch((error) => { if (way === 'balance') throw error })
      return orders?.map(({ number }) => number)
    },
    noteLostCall: (before: string[]) => void (ordersBeforeLostCall = before),
    cancelLostOrders: () => cancelNewOrders().catch(() => {}),
  }
}
