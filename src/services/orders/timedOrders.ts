import { toast } from '@/platform/dialogs'

interface Timed {
  /** Seconds left to pay. */
  payTimeOutCountDown?: number
}

/** A kind of orders that are kept for a while until they are paid: how to ask for one, and how to give it up after that. */
export function timedOrders<Order extends Timed>({ get, isUnpaid, expire, expired }: {
  get: (id: string) => Promise<Order | undefined>
  isUnpaid: (order: Order) => boolean
  expire: (id: string) => Promise<unknown>
  /** What the user reads then. */
  expired: string
}) {
  /** A payment takes more than a few seconds. */
  const isPayable = (order: Order) => isUnpaid(order) && Number(order.payTimeOutCountDown) > 5

  return {
    get,
    isUnpaid,
    isPayable,
    expire,
    /**
     * Asks for an unpaid order before it is opened or paid. One whose time has run out is given up, and there is none to
     * answer. Only the service decides that: when the question or the giving up fails, this rejects and nothing has changed.
     */
    async askUnpaid(id: string) {
      const order = await get(id)
      if (!order || !isUnpaid(order) || isPayable(order)) return order
      await expire(id)
      toast(expired)
    },
  }
}
export type TimedOrders<Order extends Timed> = ReturnType<typeof timedOrders<Order>>
