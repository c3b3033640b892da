import { quietly } from '@/api/request'
import { useIsOnTop } from '@/composables/useIsOnTop'
import { modal, showLoading, toast } from '@/platform/dialogs'
import { push } from '@/platform/pages'
import { sendOnce, settleSeen, type Arrival } from '@/services/sendOnce'
import { isSameValue } from '@/utils/sameValue'

type Shared<Wishes, Order> = (keyof Wishes & keyof Order & string)[]

interface Orders<Wishes extends object, Order extends { id?: string }> extends Pick<Arrival<Wishes, Order>, 'name' | 'byApp'> {
  /** The user's own, paid or not, the latest first. */
  list: () => Promise<Order[]>
  isUnpaid: (order: Order) => boolean
  /** When it is for, which every list tells. */
  by: Shared<Wishes, Order>
  /** What else makes two bookings the same, where the list tells it. */
  choices: Shared<Wishes, Order>
  numberOf: (order: Order) => string
  /** Answers the number of the new one. */
  add: (wishes: Wishes) => Promise<string>
  sayTime: (order: Order) => string
  /** The page where an unpaid one is paid or cancelled. */
  pageOf: (order: Order) => string
}

/**
 * Makes the booking that is to be paid. An unpaid one is taken up again for the same wishes, whatever became of its first
 * answer. One that this venue still has for other wishes keeps its hours: the user pays or cancels it first.
 */
export function useUnpaidOrder<Wishes extends { newVenueName?: string }, Order extends { id?: string, newVenueName?: string }>(
  { name, byApp, list, isUnpaid, by, choices, numberOf, add, sayTime, pageOf }: Orders<Wishes, Order>,
) {
  const isOnTop = useIsOnTop()
  const isFor = (order: Order, wanted: Wishes) => by.every(field => isSameValue(order[field], wanted[field]))
    && choices.every(field => order[field] === undefined || isSameValue(order[field], wanted[field]))

  async function bring(wanted: Wishes) {
    const unpaid = (await list()).filter(order => isUnpaid(order) && order.newVenueName === wanted.newVenueName)
    const same = unpaid.find(order => isFor(order, wanted))
    settleSeen(unpaid)
    if (same) return { orderId: numberOf(same), order: same }
    if (unpaid.length) return { other: unpaid[0] }

    let orderId = ''
    const send = async (sent: Wishes) => void (orderId = await add(sent))
    const stands = await sendOnce(wanted, send, { name, list, by: ['newVenueName', ...by], byApp })
    if (typeof stands === 'object') return { orderId: numberOf(stands), order: stands }
    if (!stands) return
    const latest = await quietly(list).catch((): Order[] => [])
    return { orderId, order: latest.find(order => numberOf(order) === orderId) }
  }

  /** Nothing when there is none to be paid now: the user knows why. */
  return async function orderFor(wanted: Wishes): Promise<{ orderId: string, order?: Order } | undefined> {
    const hideLoading = showLoading('提交中')
    const made = await bring(wanted).finally(hideLoading)
    if (!made) return
    if (!('other' in made)) return made.orderId ? made : void toast('订单创建失败')
    if (!isOnTop()) return
    const text = `该场地还有一笔预约未支付：${sayTime(made.other!)}。请先支付或取消，再重新预约。`
    const { confirm } = await modal({ title: '提示', text, confirmText: '去处理', cancelText: '返回' })
    if (confirm) await push(pageOf(made.other!))
  }
}
