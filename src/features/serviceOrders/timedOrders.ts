import { toast } from '@/platform/dialogs'
import { endPayments, isKnownPaid, mayBePaid } from '@/services/payment/ledger'
import { forgetOrder } from '@/services/payment/unpaidOrders'

/** `cancelReason` is a value of a dictionary. */
interface CancelReason { id: string, cancelReason: string, otherReason: string }

interface Timed {
  /** The seconds left to pay. */
  payTimeOutCountDown?: number
}

export function timedOrders<Order extends Timed>({ payment, get, isWaiting, isPaid, cancel, ...kind }: {
  /** The name of the payment, which is the first argument of `defineOrderPayment`. */
  payment: string
  get: (id: string) => Promise<Order | undefined>
  isWaiting: (order: Order) => boolean
  /** A paid order may still have the state "to be paid" for a moment. */
  isPaid: (order: Order) => boolean
  cancel: (reason: CancelReason) => Promise<unknown>
  expire: (id: string) => Promise<unknown>
  expired: string
}) {
  const isUnpaid = (order: Order) => isWaiting(order) && !isPaid(order)
  /** Five seconds are too short for a payment. */
  const isPayable = (order: Order) => isUnpaid(order) && Number(order.payTimeOutCountDown) > 5

  function noteCancelled(id: string) {
    endPayments(payment, id)
    forgetOrder(payment, [id])
  }
  const expire = (id: string) => kind.expire(id).then(() => noteCancelled(id))

  return {
    get,
    isPaid,
    isUnpaid,
    isPayable,
    isKnownPaid: (id: string) => isKnownPaid(payment, id),
    mayBePaid: (id: string) => mayBePaid(payment, id),
    cancel: (reason: CancelReason) => cancel(reason).then(() => noteCancelled(reason.id)),
    expire,
    /** This function cancels the order if its time to pay is over. */
    async reloadOrExpire(id: string): Promise<{ order?: Order, isExpired: boolean }> {
      const order = await get(id)
      if (order && isWaiting(order) && isPaid(order)) toast('订单已支付，状态稍后更新')
      if (!order || !isUnpaid(order) || isPayable(order)) return { order, isExpired: false }
      if (mayBePaid(payment, id)) {
        toast('支付时间已过，正在查询支付结果')
        return { order, isExpired: false }
      }
      const isExpired = await expire(id).then(() => true, () => false)
      if (isExpired) toast(kind.expired)
      return { order: await get(id).catch(() => order), isExpired }
    },
  }
}
export type TimedOrders<Order extends Timed> = ReturnType<typeof timedOrders<Order>>
