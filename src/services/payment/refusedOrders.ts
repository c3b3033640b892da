import { isUnanswered } from '@/api/request'
import { getStorage, setStorage } from '@/platform/storage'
import { ownKey } from '@/store/ownKey'
import { asList } from '@/utils/shapes'
import { failureText, saysPaid } from './answers'

/** The order is closed, expired or cancelled, or is to be made anew. Any other trouble may pass. */
const endsOrder = (reason: string) => !saysPaid(reason)
  && /(订单|预约|报名|交易).{0,4}(关闭|取消|过期|失效|已超时)|重新(下单|预约|报名|购买)/.test(reason)

/**
 * For orders that can be made anew, but not given up: which of them the service won't have paid any more. Once it may refuse for the
 * moment; only when it does so again, another one is made. The phone keeps that, since a mini-program may load the app anew for each
 * try.
 */
export function refusedOrders(kind: string) {
  const key = () => ownKey(`refused:${kind}`)
  /** Each as often as it was refused. */
  const read = () => asList<string>(getStorage(key()))
  return {
    has: (id: string) => read().filter(refused => refused === id).length > 1,
    /** Passes on how paying it goes. */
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
