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

/** A kind of orders that a page makes before they are paid; `list` has the user's unpaid ones. */
export interface HeldOrders<Order extends Numbered, Wanted extends object>
  extends Pick<Arrival<Wanted, Order>, 'name' | 'list' | 'by' | 'byApp'> {
  orders: TimedOrders<Order>
  /** What is paid for. */
  nameOf: (wanted: Wanted) => string
  /** Answers the new order's number. */
  create: (wanted: Wanted) => Promise<string | undefined>
  giveUp: (order: Order) => Promise<unknown>
  /** What is told of a paid one. */
  paidBy: (order: Order) => Parameters<Payment['showPaid']>[0]
}

/**
 * Keeps the order that was made here until it is paid, so that another try doesn't make a second one. `forget` lets go of what was
 * entered for it.
 */
export function useHeldOrder<Order extends Numbered, Wanted extends object>(
  { orders, nameOf, create, giveUp, paidBy, ...arrival }: HeldOrders<Order, Wanted>, payment: Payment, forget = () => {},
) {
  const isOnTop = useIsOnTop()
  const made = useMadeOrder(create, arrival, undefined, useSourcePage())
  /** It takes a coupon and a visit away from others, not from its own page. */
  const held = shallowRef<Order>()
  /** The order needn't repeat what it was made with, such as its coupon. */
  function hold(order: Order, wanted = made.wanted()) {
    held.value = { ...order, ...wanted }
    return order
  }
  function release() {
    made.release()
    held.value = undefined
  }
  /** Whoever orders here again begins anew. */
  function finish() {
    release()
    forget()
  }
  onScopeDispose(() => {
    const number = made.find()
    if (number && orders.isKnownPaid(number)) finish()
  })

  const readOrder = (number: string) => quietly(() => orders.get(number)).catch(() => undefined)
  /** One that the service doesn't know any more must not stand in the way of all that follow. */
  const find = (number: string) => leaveFailureToCaller(() => orders.get(number)).catch((error) => {
    if (isRecordGone(error)) return undefined
    tellFailure(error)
    throw error
  })
  /** What is new can't be read at once everywhere. */
  const awaitNew = (number: string) => awaitArrival(() => orders.get(number))
  async function findOwn() {
    const number = made.find()
    if (!number) return undefined
    const isNew = held.value?.id !== number
    return await find(number) ?? (isNew ? awaitNew(number) : undefined)
  }

  /**
   * One for the same from an earlier visit, which was left, or which somebody may be paying: paid once more, it is still only one.
   * Any other order that can't be read counts as none.
   */
  async function findEarlier(wanted: Wanted, own?: string) {
    const { by } = arrival
    const left = made.findLeft(wanted)
    const isSame = (order: Order) => order.id === left || compareMeanings(meaningsOf(wanted, by), meaningsOf(order, by)) === 'same'
    const others = payment.openOrders(nameOf(wanted)).filter(number => number !== own).map(readOrder)
    const earlier = await Promise.all([left ? find(left) : undefined, ...others])
    return earlier.find(order => order && orders.isPayable(order) && isSame(order))
  }

  /** Its user wants something else now: its coupon, its hour and its place under a limit are free again. */
  const giveWay = (order: Order) =>
    orders.isPayable(order) ? giveUp(order) : quietly(() => orders.expire(order.id)).catch(() => {})

  /** The order for what the page shows: its own, or a new one in its place. None when it turns out to be paid. */
  async function orderFor(wanted: Wanted) {
    // Who may have paid for what they wanted before isn't sold what they want now beside it.
    const questions = [...new Set([made.wanted() ?? wanted, wanted].map(nameOf))].map(payment.askToOrder)
    const own = await findOwn()
    const isSame = Boolean(made.find(wanted))
    if (own && orders.isPaid(own)) {
      if (isSame) finish()
      else release()
      return void payment.showPaid(paidBy(own), !isSame)
    }
    const same = own && isSame && orders.isPayable(own) ? own : await findEarlier(wanted, made.wanted() && own?.id)
    if (same) return hold(same, wanted)
    for (const mayOrder of questions) if (!await mayOrder()) return
    if (own && orders.isUnpaid(own) && !orders.isKnownPaid(own.id)) await giveWay(own)
    release()
    const id = await made.make(wanted)
    if (!id) return
    const order = await readOrder(id) ?? await awaitNew(id)
    if (!order) return void toast('订单已提交，正在处理，请稍后再点支付')
    if (orders.isPayable(order)) return hold(order, wanted)
    release()
    toast('订单已超时，请重新下单')
  }

  /** Gives up an order that nobody has tried to pay before another one is wanted. Answers whether what it has taken is free now. */
  async function makeWay() {
    const number = made.find()
    if (!number) return true
    const order = orders.mayBePaid(number) ? undefined : await readOrder(number)
    if (!order || !orders.isUnpaid(order)) return false
    await giveWay(order)
    release()
    return true
  }

  /** Time may have run out, or the money come in, while nobody looked at the page. */
  async function check() {
    const number = made.find()
    const order = number && await readOrder(number)
    if (!order || made.find() !== number || !isOnTop()) return
    if (orders.isPayable(order)) return void hold(order)
    // Who may have paid it just now isn't told to order anew, nor sold that before its payment is known.
    if (orders.isUnpaid(order) && orders.mayBePaid(order.id)) return void toast('支付时间已过，正在查询支付结果')
    if (orders.isPaid(order)) {
      finish()
      return payment.showPaid(paidBy(order))
    }
    release()
    if (!orders.isUnpaid(order)) return
    toast('订单已超时，请重新下单')
    await orders.expire(order.id)
  }

  return { held, numberOf: () => made.find(), wanted: made.wanted, orderFor, makeWay, check, finish }
}
