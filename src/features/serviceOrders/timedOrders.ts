import { toast } from '@/platform/dialogs'
import { endPayments, isKnownPaid, mayBePaid } from '@/services/payment/ledger'

/** `cancelReason` is a value of the order's dictionary. Some values need a text in `otherReason`. */
interface CancelReason { id: string, cancelReason: string, otherReason: string }

interface Timed {
  /** Seconds left to pay. */
  payTimeOutCountDown?: number
}

/** Reads and cancels orders of one kind. The service keeps an unpaid order only for a while. */
export function timedOrders<Order extends Timed>({ payment, get, isWaiting, isPaid, cancel, ...kind }: {
  /** The name of their kind of payment. */
  payment: string
  get: (id: string) => Promise<Order | undefined>
  /** The order's state says that it is still to be paid. */
  isWaiting: (order: Order) => boolean
  /** The money has arrived and wasn't given back. The order's state may not show that yet. */
  isPaid: (order: Order) => boolean
  /** Cancels an order for a reason that the user gives. */
  cancel: (reason: CancelReason) => Promise<unknown>
  /** Cancels an order whose time to pay has run out. */
  expire: (id: string) => Promise<unknown>
  /** The user reads this when the order has expired. */
  expired: string
}) {
  const isUnpaid = (order: Order) => isWaiting(order) && !isPaid(order)
  /** Nobody can finish a payment in the last seconds. */
  const isPayable = (order: Order) => isUnpaid(order) && Number(order.payTimeOutCountDown) > 5

  const expire = (id: string) => kind.expire(id).then(() => endPayments(payment, id))

  return {
    get,
    isPaid,
    isUnpaid,
    isPayable,
    isKnownPaid: (id: string) => isKnownPaid(payment, id),
    mayBePaid: (id: string) => mayBePaid(payment, id),
    cancel: (reason: CancelReason) => cancel(reason).then(() => endPayments(payment, reason.id)),
    expire,
    /**
     * Reads an unpaid order before it is opened or paid. An expired order is given up, unless this phone may just have paid it.
     * If the service doesn't give it up, it stays, and still can't be paid.
     */
    async askUnpaid(id: string): Promise<{ order?: Order, isExpired: boolean }> {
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
