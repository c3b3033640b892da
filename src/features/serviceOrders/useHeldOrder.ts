import { onScopeDispose, shallowRef } from 'vue'
import { isRecordGone, leaveFailureToCaller, quietly, tellFailure } from '@/api/request'
import { useIsOnTop } from '@/composables/useIsOnTop'
import { useMadeOrder } from '@/composables/useMadeOrder'
import { toast } from '@/platform/dialogs'
import { awaitArrival } from '@/services/awaitArrival'
import type { Arrival } from '@/services/sendOnce'
import { compareMeanings, meaningsOf } from '@/utils/sameValue'
import type { useServicePayment } from './orderPayment'
import type { TimedOrders } from './timedOrders'
import { useSourcePage } from './useSourcePage'

interface Numbered { id: string, payTimeOutCountDown?: number }
type Payment = ReturnType<typeof useServicePayment>

/** A kind of order that a page makes before it is paid. `list` returns the user's unpaid orders. */
export interface HeldOrders<Order extends Numbered, Wanted extends object>
  extends Pick<Arrival<Wanted, Order>, 'name' | 'list' | 'by' | 'byApp'> {
  orders: TimedOrders<Order>
  /** Names what the user pays for. The payments go by this name. */
  nameOf: (wanted: Wanted) => string
  /** Returns the new order's number. */
  create: (wanted: Wanted) => Promise<string | undefined>
  giveUp: (order: Order) => Promise<unknown>
  /** The payment of a paid order, whose success is shown. */
  paidBy: (order: Order) => Parameters<Payment['showPaid']>[0]
}

/**
 * Keeps the order that a page has made until it is paid: another try pays the same order. `forget` forgets what the user has entered
 * for it.
 */
export function useHeldOrder<Order extends Numbered, Wanted extends object>(
  { orders, nameOf, create, giveUp, paidBy, ...arrival }: HeldOrders<Order, Wanted>, payment: Payment, forget = () => {},
) {
  const isOnTop = useIsOnTop()
  const made = useMadeOrder(create, arrival, undefined, useSourcePage())
  /** The page's unpaid order. On this page its coupon and its hour can still be chosen. */
  const held = shallowRef<Order>()
  /** The service may leave out some fields of an order, such as its coupon. */
  function holdOrder(order: Order, wanted = made.wanted()) {
    held.value = { ...order, ...wanted }
    return order
  }
  function releaseOrder() {
    made.release()
    held.value = undefined
  }
  /** The order is paid. The next one begins with an empty form. */
  function finish() {
    releaseOrder()
    forget()
  }
  onScopeDispose(() => {
    const number = made.find()
    if (number && orders.isKnownPaid(number)) finish()
  })

  const readOrder = (number: string) => quietly(() => orders.get(number)).catch(() => undefined)
  /** An order that is gone counts as none. Otherwise the user couldn't make another one. */
  const getOrder = (number: string) => leaveFailureToCaller(() => orders.get(number)).catch((error) => {
    if (isRecordGone(error)) return undefined
    tellFailure(error)
    throw error
  })
  /** Some services can't read a new order at once. */
  const awaitNewOrder = (number: string) => awaitArrival(() => orders.get(number))
  async function findOwn() {
    const number = made.find()
    if (!number) return undefined
    const isNew = held.value?.id !== number
    return await getOrder(number) ?? (isNew ? awaitNewOrder(number) : undefined)
  }

  /**
   * Finds an unpaid order for the same wishes from an earlier visit to the page: the user pays that one, not a second one. Any other
   * order that can't be read counts as none.
   */
  async function findEarlier(wanted: Wanted, own?: string) {
    const { by } = arrival
    const left = made.findLeft(wanted)
    const isSame = (order: Order) => order.id === left || compareMeanings(meaningsOf(wanted, by), meaningsOf(order, by)) === 'same'
    const others = payment.openOrders(nameOf(wanted)).filter(number => number !== own).map(readOrder)
    const earlier = await Promise.all([left ? getOrder(left) : undefined, ...others])
    return earlier.find(order => order && orders.isPayable(order) && isSame(order))
  }

  /** Gives up an order whose user wants something else now. Its coupon and its hour are free again. */
  const giveUpOrder = (order: Order) =>
    orders.isPayable(order) ? giveUp(order) : quietly(() => orders.expire(order.id)).catch(() => {})

  /** Returns the order for what the page shows, or nothing if it turns out to be paid. */
  async function orderFor(wanted: Wanted) {
    // The user may already have paid for their earlier wishes. Until that is clear, the app sells them nothing else.
    const questions = [...new Set([made.wanted() ?? wanted, wanted].map(nameOf))].map(payment.askToOrder)
    const own = await findOwn()
    const isSame = Boolean(made.find(wanted))
    if (own && orders.isPaid(own)) {
      if (isSame) finish()
      else releaseOrder()
      return void payment.showPaid(paidBy(own), !isSame)
    }
    const same = own && isSame && orders.isPayable(own) ? own : await findEarlier(wanted, made.wanted() && own?.id)
    if (same) return holdOrder(same, wanted)
    for (const mayOrder of questions) if (!await mayOrder()) return
    if (own && orders.isUnpaid(own) && !orders.isKnownPaid(own.id)) await giveUpOrder(own)
    releaseOrder()
    const id = await made.make(wanted)
    if (!id) return
    const order = await readOrder(id) ?? await awaitNewOrder(id)
    if (!order) return void toast('订单已提交，正在处理，请稍后再点支付')
    if (orders.isPayable(order)) return holdOrder(order, wanted)
    releaseOrder()
    toast('订单已超时，请重新下单')
  }

  /** Gives up the page's order if nobody has tried to pay it. Returns whether its coupon and its hour are free now. */
  async function makeWay() {
    const number = made.find()
    if (!number) return true
    const order = orders.mayBePaid(number) ? undefined : await readOrder(number)
    if (!order || !orders.isUnpaid(order)) return false
    await giveUpOrder(order)
    releaseOrder()
    return true
  }

  /** Reads the page's order again. While the page was hidden, its time may have run out, or its payment may have arrived. */
  async function check() {
    const number = made.find()
    const order = number && await readOrder(number)
    if (!order || made.find() !== number || !isOnTop()) return
    if (orders.isPayable(order)) return void holdOrder(order)
    // The user may just have paid: until that is known, the order stays.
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

  return { held, numberOf: () => made.find(), wanted: made.wanted, orderFor, makeWay, check, finish }
}
