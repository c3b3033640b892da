import { ApiError, quietly, untilKnown } from '@/api/request'
import { useIsOnTop } from '@/composables/useIsOnTop'
import { useMadeOrder } from '@/composables/useMadeOrder'
import { modal, showLoading } from '@/platform/dialogs'
import { push } from '@/platform/pages'
import { awaitArrival } from '@/services/awaitArrival'
import type { Arrival } from '@/services/sendOnce'
import { isSameValue } from '@/utils/sameValue'

interface Place { newVenueName?: string, reservationDate?: string }

interface Orders<Wishes extends object, Order extends { id?: string }> extends Pick<Arrival<Wishes, Order>, 'name' | 'by' | 'byApp'> {
  /** The user's own, paid or not, the latest first, or those up to the one that is meant. What was cancelled stands no more. */
  list: (isMeant?: (order: Order) => boolean) => Promise<Order[]>
  /** It keeps its hours until it is paid or cancelled. */
  isUnpaid: (order: Order) => boolean
  /** The service won't have it paid. It may not give it up either: then it bars only its own day. */
  isRefused: (order: Order) => boolean
  /** Its money is there, and it still counts. */
  isBooked: (order: Order) => boolean
  numberOf: (order: Order) => string
  /** Answers the number of the new one. */
  add: (wishes: Wishes) => Promise<string>
  sayTime: (order: Order) => string
  /** The page where an unpaid one is paid or cancelled. */
  pageOf: (order: Order) => string
}

/**
 * Makes the booking that is to be paid. The one that this page has made for the same wishes is taken up again, also when its
 * money has come meanwhile. Another unpaid one that the user still has of this venue keeps its hours: they pay or cancel it first.
 */
export function useUnpaidOrder<Wishes extends Place, Order extends Place & { id?: string }>(
  { name, by, byApp, list, isUnpaid, isRefused, isBooked, numberOf, add, sayTime, pageOf }: Orders<Wishes, Order>,
) {
  const isOnTop = useIsOnTop()
  let other: Order | undefined
  const isRival = (order: Order, { newVenueName, reservationDate }: Wishes) => isUnpaid(order) && order.newVenueName === newVenueName
    && (isSameValue(order.reservationDate, reservationDate) || !isRefused(order))
  /** What an earlier try has brought is found before this is asked. */
  async function create(wanted: Wishes) {
    other = (await list()).find(order => isRival(order, wanted))
    if (other) throw new ApiError({ code: 'UNPAID', msg: 'another booking waits for its payment' })
    return untilKnown(() => add(wanted))
  }
  const made = useMadeOrder(create, { name, list: () => list(), by, byApp }, numberOf)

  const findOrder = async (isMeant: (order: Order) => boolean) => (await list(isMeant)).find(isMeant)
  async function bring(wanted: Wishes) {
    const own = made.find(wanted)
    const known = own && await findOrder(order => numberOf(order) === own)
    if (known && (isUnpaid(known) || isBooked(known))) return { orderId: own, order: known }
    const orderId = await made.make(wanted)
    if (!orderId) return
    // What is new may not be listed at once, and only its record tells what the service will take for it. The service may have
    // answered another of its numbers, but no other unpaid one of this venue stands beside it.
    const find = () => findOrder(order => numberOf(order) === orderId || isRival(order, wanted))
    return { orderId, order: await quietly(find).catch(() => undefined) ?? await awaitArrival(find) }
  }

  /** Nothing when there is none to be paid now: the user knows why. */
  return async function orderFor(wanted: Wishes): Promise<{ orderId: string, order?: Order } | undefined> {
    const hideLoading = showLoading('提交中')
    other = undefined
    const booking = await bring(wanted).catch((error) => {
      if (!other) throw error
      return undefined
    }).finally(hideLoading)
    if (!other || !isOnTop()) return booking
    const text = `该场地还有一笔预约未支付：${sayTime(other)}。请先支付或取消，再重新预约。`
    const { confirm } = await modal({ title: '提示', text, confirmText: '去处理', cancelText: '返回' })
    if (confirm) await push(pageOf(other))
  }
}
