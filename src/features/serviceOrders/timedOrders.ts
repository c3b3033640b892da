import { toast } from '@/platform/dialogs'
import { endPayments, isKnownPaid, mayBePaid } from '@/services/payment/ledger'

/** Why an order is cancelled: a value of its dictionary, with words where that value wants some. */
interface CancelReason { id: string, cancelReason: string, otherReason: string }

interface Timed {
  /** Seconds left to pay. */
  payTimeOutCountDown?: number
}

/** A kind of orders that are kept for a while until they are paid: how to ask for one, and how to give it up after that. */
export function timedOrders<Order extends Timed>({ payment, get, isWaiting, isPaid, cancel, ...kind }: {
  /** The kind of their payments. */
  payment: string
  get: (id: string) => Promise<Order | undefined>
  /** Whether it is to be paid, by its state. */
  isWaiting: (order: Order) => boolean
  /** Its money is there, which it may be before its state tells, and hasn't been given back. */
  isPaid: (order: Order) => boolean
  /** Cancels an order, as its user wants. */
  cancel: (reason: CancelReason) => Promise<unknown>
  /** Cancels an order whose time to pay has run out. */
  expire: (id: string) => Promise<unknown>
  /** What the user reads then. */
  expired: string
}) {
  const isUnpaid = (order: Order) => isWaiting(order) && !isPaid(order)
  /** A payment takes more than a few seconds. */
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
     * Asks for an unpaid order before it is opened or paid. One whose time has run out is given up, unless it was paid from here
     * just now, or the service refuses: then it stands, and can't be paid all the same.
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
