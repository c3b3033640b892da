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
/** The service may name any of these numbers when it answers a new booking. */
interface Numbered { id?: string, orderId?: string, orderNo?: string }

interface Orders<Wishes extends object, Order extends Numbered> extends Pick<Arrival<Wishes, Order>, 'name' | 'by' | 'byApp'> {
  /** Lists the user's bookings, paid or not, but no cancelled ones. It may stop at the booking that `isMeant` finds. */
  list: (isMeant?: (order: Order) => boolean) => Promise<Order[]>
  /** Returns whether a booking waits for its payment. It keeps its hours until then. */
  isUnpaid: (order: Order) => boolean
  /** The bookings whose payment the service refuses. It may not cancel them either, so such a booking only bars its own day. */
  refused: ReturnType<typeof refusedOrders>
  /** Returns whether a booking is paid and still valid. */
  isBooked: (order: Order) => boolean
  numberOf: (order: Order) => string
  /** Names a booking for the payments, by its number. */
  subjectOf: (number: string) => string
  /** Makes the booking, and returns its number. */
  add: (wishes: Wishes) => Promise<string>
  /** Cancels a booking. Its hours and its coupon are free again. */
  cancel: (order: Order) => Promise<unknown>
  /** What the page about a finished payment needs to know of a booking. */
  toPaidResult: (order: Order) => Parameters<Payment['showPaid']>[0]
  formatTime: (order: Order) => string
  /** The page where the user pays or cancels an unpaid booking. */
  pageOf: (order: Order) => string
}

type Payment = ReturnType<ReturnType<typeof defineOrderPayment>>

const isNumbered = ({ id, orderId, orderNo }: Numbered, number: string) => [orderId, orderNo, id].includes(number)

/**
 * Makes the booking that the user pays next. If this page has made one for the same wishes, that one counts, paid or not. If the
 * wishes have changed, the page's own unpaid booking is cancelled first. An unpaid booking of this venue that was made elsewhere stays:
 * the user pays or cancels it first.
 */
export function useUnpaidOrder<Wishes extends Place, Order extends Place & Numbered>(
  {
    name, by, byApp, list, isUnpaid, refused, isBooked, numberOf, subjectOf, add, cancel, toPaidResult, formatTime, pageOf,
  }: Orders<Wishes, Order>,
  payment: Pick<Payment, 'mayOrder' | 'showPaid' | 'isTold'>,
) {
  const isOnTop = useIsOnTop()
  /** The booking that was cancelled last. The list may go on showing it as unpaid for a moment. */
  let cancelled: string | undefined
  /** An unpaid booking of the same venue that was made elsewhere. */
  let otherUnpaid: Order | undefined
  const isRival = (order: Order, { newVenueName, reservationDate }: Wishes) =>
    isUnpaid(order) && order.newVenueName === newVenueName && numberOf(order) !== cancelled
    && (isSameValue(order.reservationDate, reservationDate) || !refused.has(subjectOf(numberOf(order))))
  /** Makes a new booking. `useMadeOrder` has looked for one from an earlier try by then. */
  async function create(wanted: Wishes) {
    otherUnpaid = (await list()).find(order => isRival(order, wanted))
    if (otherUnpaid) throw new ApiError({ code: 'UNPAID', msg: 'another booking waits for its payment' })
    return leaveFailureToCaller(() => add(wanted))
  }
  const made = useMadeOrder(create, { name, list: () => list(), by, byApp }, numberOf)
  /** The wishes of this page's own unpaid booking. Its hours are taken for others, but free for this page. */
  const held = shallowRef(made.wanted())

  const findOrder = async (isMeant: (order: Order) => boolean) => (await list(isMeant)).find(isMeant)

  function release() {
    made.release()
    held.value = undefined
  }

  /** Cancels the page's own unpaid booking. If the service refuses, `create` finds it like any other unpaid booking. */
  async function cancelOwn(own: Order) {
    const isGone = await quietly(() => cancel(own)).then(() => true, () => false)
    if (!isGone) return
    cancelled = numberOf(own)
    release()
  }

  async function findOrMake(wanted: Wishes) {
    const number = made.find()
    const own = number && await findOrder(order => isNumbered(order, number))
    const isPaid = own && (isBooked(own) || payment.isTold(number))
    if (own && made.find(wanted) && (isPaid || isUnpaid(own))) return { orderId: number, order: own }
    if (isPaid) {
      release()
      return void await payment.showPaid(toPaidResult(own), true)
    }
    if (own && isUnpaid(own)) await cancelOwn(own)
    const orderId = await made.make(wanted)
    if (!orderId) return
    held.value = made.wanted()
    // Only the booking's record has its price, and the list may show it late. The service may have answered another of its numbers,
    // but then it is the only unpaid booking of this venue.
    const find = () => findOrder(order => isNumbered(order, orderId) || isRival(order, wanted))
    return { orderId, order: await quietly(find).catch(() => undefined) ?? await awaitArrival(find) }
  }

  /** Returns the booking to be paid, or nothing if there is none. The user knows why by then. */
  async function orderFor(wanted: Wishes): Promise<{ orderId: string, order?: Order } | undefined> {
    const number = made.find()
    // The user may have paid for the earlier wishes. Then they decide whether they want another booking.
    if (number && !made.find(wanted) && !await payment.mayOrder(subjectOf(number))) return
    const hideLoading = showLoading('提交中')
    otherUnpaid = undefined
    const booking = await findOrMake(wanted).catch((error) => {
      if (!otherUnpaid) throw error
      return undefined
    }).finally(hideLoading)
    if (!otherUnpaid || !isOnTop()) return booking
    const text = `该场地还有一笔预约未支付：${formatTime(otherUnpaid)}。请先支付或取消，再重新预约。`
    const { confirm } = await modal({ title: '提示', text, confirmText: '去处理', cancelText: '返回' })
    if (confirm) await push(pageOf(otherUnpaid))
  }
  return { held, orderFor }
}
