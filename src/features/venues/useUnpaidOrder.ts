import { shallowRef } from 'vue'
import { ApiError, leaveFailureToCaller, quietly } from '@/api/request'
import { useIsOnTop } from '@/composables/useIsOnTop'
import { useMadeOrder } from '@/composables/useMadeOrder'
import { modal, showLoading } from '@/platform/dialogs'
import { push } from '@/platform/pages'
import { awaitArrival } from '@/services/awaitArrival'
import type { defineOrderPayment } from '@/services/payment/definePayment'
import type { refusedOrders } from '@/services/payment/refusedOrders'
import type { Arrival } from '@/services/sendOnce'
import { isSameValue } from '@/utils/sameValue'

interface Place { newVenueName?: string, reservationDate?: string }
/** The service may answer any of its numbers for a new booking. */
interface Numbered { id?: string, orderId?: string, orderNo?: string }

interface Orders<Wishes extends object, Order extends Numbered> extends Pick<Arrival<Wishes, Order>, 'name' | 'by' | 'byApp'> {
  /** The user's own, paid or not, the latest first, or those up to the one that is meant. What was cancelled stands no more. */
  list: (isMeant?: (order: Order) => boolean) => Promise<Order[]>
  /** It keeps its hours until it is paid or cancelled. */
  isUnpaid: (order: Order) => boolean
  /** The service won't have some paid. It may not give them up either: then each bars only its own day. */
  refused: ReturnType<typeof refusedOrders>
  /** Its money is there, and it still counts. */
  isBooked: (order: Order) => boolean
  numberOf: (order: Order) => string
  /** What is paid for, by the booking's number. */
  subjectOf: (number: string) => string
  /** Answers the number of the new one. */
  add: (wishes: Wishes) => Promise<string>
  /** Its hours and its coupon are free again. */
  cancel: (order: Order) => Promise<unknown>
  /** What is told of a paid one. */
  paidBy: (order: Order) => Parameters<Payment['showPaid']>[0]
  sayTime: (order: Order) => string
  /** The page where an unpaid one is paid or cancelled. */
  pageOf: (order: Order) => string
}

type Payment = ReturnType<ReturnType<typeof defineOrderPayment>>

const isNumbered = ({ id, orderId, orderNo }: Numbered, number: string) => [orderId, orderNo, id].includes(number)

/**
 * Makes the booking that is to be paid. The one that this page has made for the same wishes is taken up again, also when its
 * money has come meanwhile. For other wishes it gives way, unless it is paid. An unpaid one from elsewhere that the user still has
 * of this venue keeps its hours: they pay or cancel it first.
 */
export function useUnpaidOrder<Wishes extends Place, Order extends Place & Numbered>(
  { name, by, byApp, list, isUnpaid, refused, isBooked, numberOf, subjectOf, add, cancel, paidBy, sayTime, pageOf }: Orders<Wishes, Order>,
  payment: Pick<Payment, 'mayOrder' | 'showPaid' | 'isTold'>,
) {
  const isOnTop = useIsOnTop()
  /** It was cancelled; its list may show that later. */
  let cancelled: string | undefined
  let other: Order | undefined
  const isRival = (order: Order, { newVenueName, reservationDate }: Wishes) =>
    isUnpaid(order) && order.newVenueName === newVenueName && numberOf(order) !== cancelled
    && (isSameValue(order.reservationDate, reservationDate) || !refused.has(subjectOf(numberOf(order))))
  /** What an earlier try has brought is found before this is asked. */
  async function create(wanted: Wishes) {
    other = (await list()).find(order => isRival(order, wanted))
    if (other) throw new ApiError({ code: 'UNPAID', msg: 'another booking waits for its payment' })
    return leaveFailureToCaller(() => add(wanted))
  }
  const made = useMadeOrder(create, { name, list: () => list(), by, byApp }, numberOf)
  /** What the page's own unpaid booking is for: it takes that from others, not from its own page. */
  const held = shallowRef(made.wanted())

  const findOrder = async (isMeant: (order: Order) => boolean) => (await list(isMeant)).find(isMeant)

  function release() {
    made.release()
    held.value = undefined
  }

  /** One that the service keeps is found as any other that stands in the way. */
  async function giveWay(own: Order) {
    const isGone = await quietly(() => cancel(own)).then(() => true, () => false)
    if (!isGone) return
    cancelled = numberOf(own)
    release()
  }

  async function bring(wanted: Wishes) {
    const number = made.find()
    const own = number && await findOrder(order => isNumbered(order, number))
    const isPaid = own && (isBooked(own) || payment.isTold(number))
    if (own && made.find(wanted) && (isPaid || isUnpaid(own))) return { orderId: number, order: own }
    if (isPaid) {
      release()
      return void await payment.showPaid(paidBy(own), true)
    }
    if (own && isUnpaid(own)) await giveWay(own)
    const orderId = await made.make(wanted)
    if (!orderId) return
    held.value = made.wanted()
    // What is new may not be listed at once, and only its record tells what the service will take for it. The service may have
    // answered another of its numbers, but no other unpaid one of this venue stands beside it.
    const find = () => findOrder(order => isNumbered(order, orderId) || isRival(order, wanted))
    return { orderId, order: await quietly(find).catch(() => undefined) ?? await awaitArrival(find) }
  }

  /** Nothing when there is none to be paid now: the user knows why. */
  async function orderFor(wanted: Wishes): Promise<{ orderId: string, order?: Order } | undefined> {
    const number = made.find()
    // Who may have paid for what they wanted before decides whether there is to be another one.
    if (number && !made.find(wanted) && !await payment.mayOrder(subjectOf(number))) return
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
  return { held, orderFor }
}
