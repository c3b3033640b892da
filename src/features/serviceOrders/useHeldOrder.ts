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
  /** The app finds an order's payments by this name. */
  nameOf: (wanted: Wanted) => string
  create: (wanted: Wanted) => Promise<string | undefined>
  /** Whether the new order needs something that the earlier one holds, such as its hour or its coupon. */
  needs: (wanted: Wanted, earlier: Held<Order, Wanted>) => Promise<boolean>
  giveUp: (order: Order) => Promise<unknown>
  paidBy: (order: Order) => Parameters<Payment['showPaid']>[0]
}

/** The page remembers its unpaid order, so that the next try to pay makes no second one. */
export function useHeldOrder<Order extends Numbered, Wanted extends object>(
  { orders, nameOf, create, needs, giveUp, paidBy, ...arrival }: HeldOrders<Order, Wanted>, payment: Payment, forget = () => {},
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
  /** If the server has deleted the order, the user can make a new one. */
  const getOrder = (number: string) => leaveFailureToCaller(() => orders.get(number)).catch((error) => {
    if (isRecordGone(error)) return undefined
    showFailure(error)
    throw error
  })
  /** Some servers find a new order only after a moment. */
  const awaitNewOrder = (number: string) => awaitArrival(() => orders.get(number))
  async function findPageOrder() {
    const number = made.find()
    if (!number) return undefined
    const isNew = held.value?.id !== number
    return await getOrder(number) ?? (isNew ? awaitNewOrder(number) : undefined)
  }

  async function findEarlier(entries: Wanted, pageOrderId?: string) {
    const { identifyBy } = arrival
    const latestId = made.findLatest(entries)
    const isSame = (order: Order) => order.id === latestId || compareRecords(entries, order, identifyBy) === 'same'
    const others = payment.openOrders(nameOf(entries)).filter(number => number !== pageOrderId).map(readOrder)
    const earlier = await Promise.all([latestId ? getOrder(latestId) : undefined, ...others])
    return earlier.find(order => order && orders.isPayable(order) && isSame(order))
  }

  function toUnpaidOrder(order: Order, wanted: Wanted): UnpaidOrder {
    const earlier = { ...order, ...made.wanted() } as Held<Order, Wanted>
    return {
      isReplaced: true,
      isInTheWay: () => needs(wanted, earlier),
      async cancel() {
        await giveUp(order)
        if (made.find() === order.id) releaseOrder()
      },
    }
  }

  async function orderFor(entries: Wanted) {
    // The app makes no new order until it knows whether the user has paid the earlier one.
    const paymentChecks = [...new Set([made.wanted() ?? entries, entries].map(nameOf))].map(payment.prepareOrder)
    const pageOrder = await findPageOrder()
    const isUnchanged = Boolean(made.find(entries))
    if (pageOrder && orders.isPaid(pageOrder)) {
      if (isUnchanged) finish()
      else releaseOrder()
      return void payment.showPaid(paidBy(pageOrder), !isUnchanged)
    }
    const isUsable = pageOrder && isUnchanged && orders.isPayable(pageOrder)
    // `pageOrder` is only needed for orders of releases before 2027, which didn't store the user's entries.
    const same = isUsable ? pageOrder : await findEarlier(entries, made.wanted() && pageOrder?.id)
    if (same) return holdOrder(same, entries)
    for (const mayOrder of paymentChecks) if (!await mayOrder()) return
    const unpaid = pageOrder && orders.isUnpaid(pageOrder) && !orders.isKnownPaid(pageOrder.id) ? pageOrder : undefined
    const isPayable = unpaid && orders.isPayable(unpaid)
    if (unpaid && !isPayable) await quietly(() => orders.expire(unpaid.id)).catch(() => {})
    if (!isPayable) releaseOrder()
    const id = await made.create(entries, isPayable ? [toUnpaidOrder(unpaid, entries)] : [])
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
