import { shallowRef } from 'vue'
import { ApiError, leaveFailureToCaller, quietly } from '@/api/request'
import { useIsOnTop } from '@/composables/useIsOnTop'
import { useMadeOrder } from '@/composables/useMadeOrder'
import { modal, showLoading } from '@/platform/dialogs'
import { push } from '@/platform/pages'
import { awaitArrival } from '@/services/awaitArrival'
import type { defineOrderPayment } from '@/services/payment/definePayment'
import type { refusedOrders } from '@/services/payment/refusedOrders'
import type { LostRecordSearch } from '@/services/sendOnce'
import { isSameValue } from '@/utils/sameValue'

interface Place { newVenueName?: string, reservationDate?: string }
/** After a new booking, the server may return any of these three numbers. */
interface Numbered { id?: string, orderId?: string, orderNo?: string }

interface Orders<Wishes extends object, Order extends Numbered>
  extends Pick<LostRecordSearch<Wishes, Order>, 'name' | 'identifyBy' | 'filledByApp'> {
  list: (isMeant?: (order: Order) => boolean) => Promise<Order[]>
  isUnpaid: (order: Order) => boolean
  /** The unpaid bookings that the server won't let the user pay. */
  refused: ReturnType<typeof refusedOrders>
  /** Returns whether a booking is paid and still valid. */
  isBooked: (order: Order) => boolean
  numberOf: (order: Order) => string
  subjectOf: (number: string) => string
  add: (wishes: Wishes) => Promise<string>
  cancel: (order: Order) => Promise<unknown>
  toPaidResult: (order: Order) => Parameters<Payment['showPaid']>[0]
  formatTime: (order: Order) => string
  pageOf: (order: Order) => string
}

type Payment = ReturnType<ReturnType<typeof defineOrderPayment>>

const isNumbered = ({ id, orderId, orderNo }: Numbered, number: string) => [orderId, orderNo, id].includes(number)

/** If the user has an unpaid booking of this venue from another page or phone, they must first pay or cancel that booking. */
export function useUnpaidOrder<Wishes extends Place, Order extends Place & Numbered>(
  {
    name, identifyBy, filledByApp, list, isUnpaid, refused, isBooked, numberOf, subjectOf, add, cancel, toPaidResult, formatTime, pageOf,
  }: Orders<Wishes, Order>,
  payment: Pick<Payment, 'mayOrder' | 'showPaid' | 'isReportedPaid'>,
) {
  const isOnTop = useIsOnTop()
  /** The server's list may show the cancelled booking as unpaid for a moment. */
  let cancelled: string | undefined
  let otherUnpaid: Order | undefined
  const isUnpaidForVenue = (order: Order, { newVenueName, reservationDate }: Wishes) =>
    isUnpaid(order) && order.newVenueName === newVenueName && numberOf(order) !== cancelled
    && (isSameValue(order.reservationDate, reservationDate) || !refused.has(subjectOf(numberOf(order))))
  /** `useMadeOrder` calls `create` only if an earlier try hasn't made a booking. */
  async function create(wanted: Wishes) {
    otherUnpaid = (await list()).find(order => isUnpaidForVenue(order, wanted))
    if (otherUnpaid) throw new ApiError({ code: 'UNPAID', msg: 'another booking waits for its payment' })
    return leaveFailureToCaller(() => add(wanted))
  }
  const made = useMadeOrder(create, { name, list: () => list(), identifyBy, filledByApp }, numberOf)
  /** The user's unpaid booking. Its hours can be chosen, because a new booking replaces it. */
  const held = shallowRef(made.wanted())

  const findOrder = async (isMeant: (order: Order) => boolean) => (await list(isMeant)).find(isMeant)

  function forgetBooking() {
    made.forget()
    held.value = undefined
  }

  /** If the server can't cancel the booking, `create` finds it later and makes no new one. */
  async function cancelOwn(booking: Order) {
    const isCancelled = await quietly(() => cancel(booking)).then(() => true, () => false)
    if (!isCancelled) return
    cancelled = numberOf(booking)
    forgetBooking()
  }

  async function findOrMake(wanted: Wishes) {
    const number = made.find()
    const earlier = number && await findOrder(order => isNumbered(order, number))
    const isPaid = earlier && (isBooked(earlier) || payment.isReportedPaid(number))
    if (earlier && made.find(wanted) && (isPaid || isUnpaid(earlier))) return { orderId: number, order: earlier }
    if (isPaid) {
      forgetBooking()
      return void await payment.showPaid(toPaidResult(earlier), true)
    }
    if (earlier && isUnpaid(earlier)) await cancelOwn(earlier)
    const orderId = await made.create(wanted)
    if (!orderId) return
    held.value = made.wanted()
    // Only the list of bookings has the price. A new booking may appear there late, or with another number.
    const find = () => findOrder(order => isNumbered(order, orderId) || isUnpaidForVenue(order, wanted))
    return { orderId, order: await quietly(find).catch(() => undefined) ?? await awaitArrival(find) }
  }

  async function orderFor(wanted: Wishes): Promise<{ orderId: string, order?: Order } | undefined> {
    const number = made.find()
    // If the user may have paid for their earlier choice, `mayOrder` asks whether they want another booking.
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
