import { isUnanswered } from '@/api/request'
import { getStorage, setStorage } from '@/platform/storage'
import { ownKey } from '@/store/ownKey'
import { asList } from '@/utils/shapes'
import { failureText, saysPaid } from './answers'

/** Whether the refusal says that the order is closed, expired or cancelled, or must be made again. Other troubles may pass. */
const endsOrder = (reason: string) => !saysPaid(reason)
  && /(订单|预约|报名|交易).{0,4}(关闭|取消|过期|失效|已超时)|重新(下单|预约|报名|购买)/.test(reason)

/**
 * Remembers the orders that the service doesn't let anybody pay any more. After a second refusal the user gets a new order instead.
 * The phone stores them, since a mini-program may load the app again for each try.
 */
export function refusedOrders(kind: string) {
  const key = () => ownKey(`refused:${kind}`)
  /** The ids of refused orders, once for each refusal. */
  const read = () => asList<string>(getStorage(key()))
  return {
    has: (id: string) => read().filter(refused => refused === id).length > 1,
    /** Watches a payment of the order, and returns what that answers. */
    async note<Answer>(id: string, paying: Promise<Answer>) {
      try {
        const answer = await paying
        setStorage(key(), read().filter(refused => refused !== id))
        return answer
      } catch (error) {
        if (!isUnanswered(error) && endsOrder(failureText(error))) setStorage(key(), [...read(), id].slice(-20))
        throw error
      }
    },
  }
}
