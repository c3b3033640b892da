/** Remembers the orders that the server refuses to let the user pay. */
import { isUnanswered } from '@/api/failures'
import { getStorage, setStorage } from '@/platform/storage'
import { userKey } from '@/store/userKey'
import { asList } from '@/utils/shapes'
import { failureText, saysPaid } from './answers'

const endsOrder = (reason: string) => !saysPaid(reason)
  && /(订单|预约|报名|交易).{0,4}(关闭|取消|过期|失效|已超时)|重新(下单|预约|报名|购买)/.test(reason)

export function refusedOrders(kind: string) {
  const key = () => userKey(`refused:${kind}`)
  /** An order that was refused twice is in the list twice. */
  const read = () => asList<string>(getStorage(key()))
  return {
    has: (number: string) => read().filter(refused => refused === number).length > 1,
    async recordResult<Answer>(number: string, paying: Promise<Answer>) {
      try {
        const answer = await paying
        setStorage(key(), read().filter(refused => refused !== number))
        return answer
      } catch (error) {
        if (!isUnanswered(error) && endsOrder(failureText(error))) setStorage(key(), [...read(), number].slice(-20))
        throw error
      }
    },
  }
}
