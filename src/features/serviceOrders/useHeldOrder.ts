import { onScopeDispose, shallowRef } from 'vue'
import { isRecordGone, leaveFailureToCaller, quietly, showFailure } from '@/api/request'
import { useIsOnTop } from '@/composables/useIsOnTop'
import { useMadeOrder, type UnpaidOrder } from '@/composables/useMadeOrder'
import { toast } from '@/platform/dialogs'
import { awaitArrival } from '@/services/awaitArrival'
import type { LostRecordSearch } from '@/services/sendOnce'
import { compareRecords } from '@/utils/sameValue'
import type { useServicePayment } from './orderPayment'
import type { TimedOrders } from './timedOrders'
import { useSourcePage } from './useSourcePage'

interface Numbered { id: string, payTimeOutCountDown?: number }
type Payment = ReturnType<typeof useServicePayment>

/** An order with the user's entries, because the server leaves out some fields, such as the coupon. */
type Held<Order, Wanted> = Order & Partial<Wanted>

/** `list` returns the user's unpaid orders. */
export interface HeldOrders<Order extends Numbered, Wanted extends object>
  extends Pick<LostRecordSearch<Wanted, Order>, 'name' | 'list' | 'identifyBy' | 'filledByApp'> {
  orders: TimedOrders<Order>
  /** What two orders for the same thing have in common, such as the hour. The names of their payments end with it. */
  needOf: (wanted: Wanted) => string
  /** Whether an order with the same need is for the same thing. */
  isForSame?: (wanted: Wanted, earlier: Order) => boolean
  create: (wanted: Wanted) => Promise<string | undefined>
  /** Whether the new order needs something that the earlier one holds, such as its hour or its coupon. */
  needs: (wanted: Wanted, earlier: Held<Order, Wanted>) => Promise<boolean>
  /** Returns why the server would refuse the new order even if the earlier one is cancelled. */
  findObstacle: (wanted: Wanted, earlier: Held<Order, Wanted>) => Promise<string | undefined>
  giveUp: (id: string) => Promise<unknown>
  paidBy: (order: Order) => Parameters<Payment['showPaid']>[0]
}

/** The page remembers its unpaid order, so that the next try to pay makes no second one. */
export function useHeldOrder<Order extends Numbered, Wanted extends object>(
  { orders, needOf, isForSame = () => true, create, needs, findObstacle, giveUp, paidBy, ...arrival }: HeldOrders<Order, Wanted>,
  payment: Payment, forget = () => {},
) {
  const isOnTop = useIsOnTop()
  async function createWhenFree(wanted: Wanted, makeWay: () => Promise<unknown>) {
    await makeWay()
    return leaveFailureToCaller(() => create(wanted))
  }
  const made = useMadeOrder(createWhenFree, arrival, undefined, useSourcePage())
  const held = shallowRef<Held<Order, Wanted>>()
  function holdOrder(order: Order, entries = made.wanted()) {
    held.value = { ...order, ...entries } as Held<Order, Wanted>
    return order
  }
  function releaseOrder() {
    made.forget()
    held.value = undefined
  }
  function finish() {
    releaseOrder()
    forget()
  }
  onScopeDispose(() => {
    const number = made.find()
    if (number && orders.isKnownPaid(number)) finish()
  })

  const readOrder = (number: string) => quietly(() => orders.get(number)).catch(() => undefined)
  const getOrder = (number: string) => leaveFailureToCaller(() => orders.get(number)).catch((error) => {
    if (isRecordGone(error)) return undefined
    showFailure(error)
    throw error
  })
  /** An order that the server has deleted is neither paid nor unpaid, so the user can make a new one. */
  const deletedOrder = (id: string) => ({ id }) as Order
  /** Some servers find a new order only after a moment. */
  const awaitNewOrder = (number: string) => awaitArrival(() => orders.get(number))
  async function findPageOrder() {
    const number = made.find()
    if (!number) return undefined
    const isNew = held.value?.id !== number
    return await getOrder(number) ?? (isNew ? await awaitNewOrder(number) : undefined) ?? deletedOrder(number)
  }
  async function loadOthers(entries: Wanted, numbers: string[]) {
    const others = await Promise.all(numbers.map(async number => await getOrder(number) ?? deletedOrder(number)))
    return others.filter(order => isForSame(entries, order))
  }

  const withEntries = (order: Order) => ({ ...order, ...made.find() === order.id && made.wanted() }) as Held<Order, Wanted>
  function releaseIfHeld({ id }: Order) {
    if (made.find() === id) releaseOrder()
  }
  const toUnpaidOrder = (order: Order, wanted: Wanted): UnpaidOrder => ({
    isReplaced: true,
    isInTheWay: () => needs(wanted, withEntries(order)),
    cancel: () => giveUp(order.id).then(() => releaseIfHeld(order)),
  })

  async function orderFor(entries: Wanted) {
    // These numbers are read first, because the page may report one of the payments meanwhile.
    const open = payment.openOrders()
    const latestId = made.findLatest(entries)
    const otherNumbers = new Set([latestId ?? [], payment.openOrders(needOf(entries))].flat())
    const pageOrder = await findPageOrder()
    const isUnchanged = Boolean(made.find(entries))
    if (pageOrder && orders.isPaid(pageOrder)) {
      if (isUnchanged) finish()
      else releaseOrder()
      return void payment.showPaid(paidBy(pageOrder), !isUnchanged)
    }
    if (pageOrder && isUnchanged && orders.isPayable(pageOrder)) return holdOrder(pageOrder, entries)

    const others = await loadOthers(entries, [...otherNumbers].filter(number => number !== pageOrder?.id))
    const earlier = pageOrder ? [pageOrder, ...others] : others
    // Releases before 2027 didn't store the user's entries, so the page's own order may be the same too.
    const isSame = (order: Order) => order.id === latestId || compareRecords(entries, order, arrival.identifyBy) === 'same'
    const same = (made.wanted() ? others : earlier).find(order => orders.isPayable(order) && isSame(order))
    const doubtful = earlier.filter(order => order !== same && open.includes(order.id))
    for (const order of doubtful) {
      const hasEnded = await payment.endOrder(paidBy(order), {
        findObstacle: async () => same ? undefined : findObstacle(entries, withEntries(order)),
        cancel: () => giveUp(order.id),
        forget: () => releaseIfHeld(order),
      })
      if (!hasEnded) return
    }
    if (same) return holdOrder(same, entries)

    const isUnpaid = pageOrder && !doubtful.includes(pageOrder) && orders.isUnpaid(pageOrder) && !orders.isKnownPaid(pageOrder.id)
    const isPayable = isUnpaid && orders.isPayable(pageOrder)
    if (isUnpaid && !isPayable) await quietly(() => orders.expire(pageOrder.id)).catch(() => {})
    if (!isPayable) releaseOrder()
    const id = await made.create(entries, {
      unpaid: isPayable ? [toUnpaidOrder(pageOrder, entries)] : [], hasCancelled: doubtful.length > 0, cancelNew: giveUp,
    })
    if (!id) return
    held.value = undefined
    const order = await readOrder(id) ?? await awaitNewOrder(id)
    if (!order) return void toast('订单已提交，正在处理，请稍后再点支付')
    if (orders.isPayable(order)) return holdOrder(order, entries)
    releaseOrder()
    toast('订单已超时，请重新下单')
  }

  async function check() {
    const number = made.find()
    const order = number && await readOrder(number)
    if (!order || made.find() !== number || !isOnTop()) return
    if (orders.isPayable(order)) return void holdOrder(order)
    // The user may just have paid, so the order is kept until the result is known.
    if (orders.isUnpaid(order) && orders.mayBePaid(order.id)) return void toast('支付时间已过，正在查询支付结果')
    if (orders.isPaid(order)) {
      finish()
      return payment.showPaid(paidBy(order))
    }
    releaseOrder()
    if (!orders.isUnpaid(order)) return
    toast('订单已超时，请重新下单')
    await orders.expire(order.id)
  }

  return { held, numberOf: () => made.find(), entriesOfOrder: made.wanted, orderFor, check, finish }
}
