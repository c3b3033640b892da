import { computed, shallowReactive } from 'vue'
import { ApiError, leaveFailureToCaller, quietly, settlingTime } from '@/api/request'
import { useIsOnTop } from '@/composables/useIsOnTop'
import { useMadeOrder, type UnpaidOrder } from '@/composables/useMadeOrder'
import { modal, showLoading, toast } from '@/platform/dialogs'
import { push } from '@/platform/pages'
import { wait } from '@/platform/timers'
import { awaitArrival } from '@/services/awaitArrival'
import { failureText, saysPaid } from '@/services/payment/answers'
import type { defineOrderPayment } from '@/services/payment/definePayment'
import type { LostRecordSearch } from '@/services/sendOnce'
import { isSameValue } from '@/utils/sameValue'
import { overlaps, type BookedTime } from './reservations'

interface Place extends BookedTime { newVenueName?: string, userCouponId?: string }
/** After a new booking, the server may return any of these three numbers. */
interface Numbered { id?: string, orderId?: string, orderNo?: string }

interface Orders<Wishes extends object, Order extends Numbered>
  extends Pick<LostRecordSearch<Wishes, Order>, 'name' | 'identifyBy' | 'filledByApp'> {
  list: (isMeant?: (order: Order) => boolean) => Promise<Order[]>
  isUnpaid: (order: Order) => boolean
  /** Returns whether a booking is paid and still valid. */
  isBooked: (order: Order) => boolean
  numberOf: (order: Order) => string
  subjectOf: (number: string) => string
  add: (wishes: Wishes) => Promise<string>
  /** Whether several users can book the same hours, as in a gym. */
  isShared: (wishes: Wishes) => boolean
  /** Whether somebody else has booked some of the hours. The hours of the user's `own` booking don't count. */
  isTaken: (wishes: Wishes, own: BookedTime) => Promise<boolean>
  cancel: (order: Order) => Promise<unknown>
  toPaidResult: (order: Order) => Parameters<Payment['showPaid']>[0]
  formatTime: (order: Order) => string
  pageOf: (order: Order) => string
}

type Payment = ReturnType<ReturnType<typeof defineOrderPayment>>

const isNumbered = ({ id, orderId, orderNo }: Numbered, number: string) => [orderId, orderNo, id].includes(number)

/**
 * If the user has an unpaid booking of the same hours from another page or phone, they must first pay or cancel that booking. If they may
 * have paid it on this phone, the app cancels it for them.
 */
export function useUnpaidOrder<Wishes extends Place, Order extends Place & Numbered>(
  {
    name, identifyBy, filledByApp, list, isUnpaid, isBooked, numberOf, subjectOf, add, isShared, isTaken, cancel, toPaidResult, formatTime,
    pageOf,
  }: Orders<Wishes, Order>,
  payment: Pick<Payment, 'openOrders' | 'endOrder' | 'showPaid' | 'isPaymentTold'>,
) {
  const isOnTop = useIsOnTop()
  /** The server's list may show a cancelled booking as unpaid for a moment. */
  const cancelled = new Set<string>()
  let otherUnpaid: Order | undefined
  const isSamePlace = (order: Order, wanted: Wishes) => order.newVenueName === wanted.newVenueName
  const isStillUnpaid = (order: Order) => isUnpaid(order) && !payment.isPaymentTold(numberOf(order)) && !cancelled.has(numberOf(order))
  const blocks = (order: Order, wanted: Wishes) => isStillUnpaid(order) && isSamePlace(order, wanted) && overlaps(order, wanted)
  /** `useMadeOrder` calls `create` only if an earlier try hasn't made a booking. */
  async function create(wanted: Wishes, makeWay: () => Promise<unknown>) {
    const listBlocking = async () => (await list()).filter(order => blocks(order, wanted))
    otherUnpaid = (await listBlocking()).find(order => !findOwn(order))
    if (!otherUnpaid) await makeWay().catch(async (error) => {
      if (saysPaid(failureText(error, ''))) throw error
      // If only the answer got lost, the list shows a moment later that the user's own booking is cancelled.
      await wait(settlingTime)
      otherUnpaid = (await listBlocking())[0]
    })
    if (otherUnpaid) throw new ApiError({ code: 'UNPAID', msg: 'another booking waits for its payment' })
    const number = await leaveFailureToCaller(() => add(wanted))
    if (number) return number
    // As after a lost answer, the app now looks for the booking in the list.
    throw Object.assign(new ApiError({ code: 'REQUEST_FAIL', msg: 'the answer has no number' }), { isQuiet: true, text: '订单创建失败' })
  }
  const made = useMadeOrder(create, { name, list: () => list(), identifyBy, filledByApp }, numberOf)
  /** The unpaid bookings made on this page, by their numbers. A new booking for the same day replaces the earlier one. */
  const own = shallowReactive(new Map<string, Wishes>())
  if (made.wanted()) own.set(made.find()!, made.wanted()!)
  const findOwn = (order: Order) => [...own].find(([number]) => isNumbered(order, number))

  function forgetBooking(number: string) {
    own.delete(number)
    if (made.find() === number) made.forget()
  }

  function toUnpaidOrder(order: Order, wanted: Wishes): UnpaidOrder {
    const [number, wishes] = findOwn(order)!
    return {
      // A booking for another day is one of its own.
      isReplaced: isSameValue(wishes.reservationDate, wanted.reservationDate),
      async isInTheWay() {
        const hasCoupon = Boolean(wanted.userCouponId) && wishes.userCouponId === wanted.userCouponId
        if (isShared(wanted)) return hasCoupon
        // If somebody else has the hours, the server refuses the new booking, and the user keeps this one.
        return (hasCoupon || overlaps(wishes, wanted)) && !await isTaken(wanted, wishes)
      },
      async cancel() {
        await quietly(() => cancel(order))
        cancelled.add(numberOf(order))
        forgetBooking(number)
      },
    }
  }

  async function listUntilFound(numbers: string[]) {
    const missing = new Set(numbers)
    function isLast(order: Order) {
      missing.forEach(number => isNumbered(order, number) && missing.delete(number))
      return !missing.size
    }
    return missing.size ? list(isLast) : []
  }

  /** Returns the bookings that the user may have paid, if the new one takes their place. */
  const findDoubtful = (orders: Order[], open: string[], wanted: Wishes) => orders.flatMap((order) => {
    const number = open.find(number => isNumbered(order, number))
    const isReplaced = findOwn(order) || (isSamePlace(order, wanted) && (isShared(wanted) || overlaps(order, wanted)))
    return number && isReplaced ? { number, order } : []
  })

  /**
   * Returns false if the user may have paid the booking, after telling them. `blocking` is another unpaid booking of theirs for the wanted
   * hours.
   */
  async function endBooking({ number, order }: { number: string, order: Order }, wanted: Wishes, blocking?: Order) {
    const [ownNumber = number, time = order] = findOwn(order) ?? []
    const hasEnded = await payment.endOrder({ ...toPaidResult(order), orderId: number }, {
      subject: subjectOf(number),
      findObstacle: async () => !isShared(wanted) && await isTaken(wanted, blocking ?? time) ? '该时段已被预约，请选择其他时间' : undefined,
      cancel: () => cancel(order),
      forget: () => forgetBooking(ownNumber),
    })
    if (!hasEnded) return false
    cancelled.add(numberOf(order))
    if (!isSameValue(time.reservationDate, wanted.reservationDate)) toast(`已取消未支付的预约：${formatTime(order)}`)
    return true
  }

  async function cancelNew(number: string) {
    const isNew = (order: Order) => isNumbered(order, number)
    const order = (await list(isNew)).find(isNew)
    if (order) await cancel(order)
  }

  async function findOrMake(wanted: Wishes) {
    const number = made.find() ?? ''
    // These numbers are read first, because the page may report one of the payments meanwhile. Another kind of venue may use the same ones.
    const open = payment.openOrders().filter(number => payment.openOrders(subjectOf(number)).length)
    const bookings = await listUntilFound([...own.keys(), ...open])
    const latest = bookings.find(order => isNumbered(order, number))
    const isPaid = latest && (isBooked(latest) || payment.isPaymentTold(number))
    if (latest && made.find(wanted) && (isPaid || isUnpaid(latest))) return { orderId: number, order: latest }
    if (isPaid) {
      forgetBooking(number)
      return void await payment.showPaid(toPaidResult(latest), true)
    }
    const doubtful = findDoubtful(bookings, open, wanted)
    const blocking = bookings.find(order => blocks(order, wanted) && !doubtful.some(booking => booking.order === order))
    if (doubtful.length && blocking && !findOwn(blocking)) return void (otherUnpaid = blocking)
    for (const booking of doubtful) {
      if (!await endBooking(booking, wanted, blocking)) return
    }
    const unpaid = bookings.filter(order => findOwn(order) && isStillUnpaid(order)).map(order => toUnpaidOrder(order, wanted))
    const orderId = await made.create(wanted, { unpaid, hasCancelled: doubtful.length > 0, cancelNew })
    if (!orderId) return
    own.set(orderId, wanted)
    // Only the list of bookings has the price. A new booking may appear there late, or with another number.
    const find = () => list(order => isNumbered(order, orderId)).then(rows =>
      rows.find(order => isNumbered(order, orderId)) ?? rows.find(order => blocks(order, wanted) && !findOwn(order)))
    return { orderId, order: await quietly(find).catch(() => undefined) ?? await awaitArrival(find) }
  }

  async function orderFor(wanted: Wishes): Promise<{ orderId: string, order?: Order } | undefined> {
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
  return {
    /** The latest unpaid booking. A new booking can use its coupon. */
    held: computed(() => [...own.values()].at(-1)),
    /** Returns the unpaid booking for a day. Its hours can be chosen, because a new booking replaces it. */
    heldOn: (date: string) => [...own.values()].findLast(({ reservationDate }) => reservationDate === date),
    orderFor,
  }
}
