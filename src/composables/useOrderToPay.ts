import { quietly, type ApiError } from '@/api/request'
import { toast } from '@/platform/dialogs'
import type { Page } from '@/platform/pages'
import { awaitArrival } from '@/services/awaitArrival'
import type { KnownPayment, defineOrderPayment } from '@/services/payment/definePayment'
import { decideOnOrders, type EarlierOrder, type OrderState } from '@/services/payment/earlierOrders'
import type { LostRecordSearch } from '@/services/sendOnce'
import { compareRecords, isSameValue } from '@/utils/sameValue'
import { useMadeOrder } from './useMadeOrder'

export type OrderPayment = Pick<
  ReturnType<ReturnType<typeof defineOrderPayment>>, 'listKnown' | 'endOrder' | 'showPaid' | 'isPaymentTold'
>

/** Describes one kind of orders that the server can cancel, such as visits or bookings of a court. */
export interface OrderKind<Wanted extends object, Order extends { id?: string }>
  extends Pick<LostRecordSearch<Wanted, Order>, 'name' | 'list' | 'identifyBy' | 'filledByApp'> {
  /** "预约" or "订单". */
  noun: string
  /** Loads the user's earlier orders that may matter for the new one, at least those with the `numbers`. */
  load: (wanted: Wanted, numbers: string[]) => Promise<Order[]>
  /** Whether the order that was paid may be in the way of the new one. Only needed if `load` loads each order by its number. */
  mayMatter?: (wanted: Wanted, payment: KnownPayment) => boolean
  /** All numbers under which the phone may know the order. The first one is used for payments. */
  numbersOf: (order: Order) => string[]
  /** The subject of the order's payments. Only needed if orders with the same number exist that are of another kind. */
  subjectOf?: (number: string) => string
  stateOf: (order: Order) => OrderState
  /** Whether the new order takes the place of an order that was begun elsewhere. */
  replaces: (wanted: Wanted, earlier: Order) => boolean
  /** Returns why the server would refuse the new order even if the earlier ones are cancelled. */
  findObstacle: (wanted: Wanted, earlier: Order[]) => Promise<string | undefined>
  cancel: (order: Order) => Promise<unknown>
  /** Ends an order whose time to pay is over. Missing if the server does that by itself. */
  expire?: (order: Order) => Promise<unknown>
  create: (wanted: Wanted) => Promise<string | undefined>
  /** Loads the new order. */
  findNew: (number: string, wanted: Wanted) => Promise<Order | undefined>
  paidBy: (order: Order) => Parameters<OrderPayment['showPaid']>[0]
  /** Sends the user to an unpaid order that is in the way. Missing if such orders are never in the way. */
  refer?: (order: Order) => unknown
  dayOf?: (order: Partial<Wanted> | Order) => unknown
  describe: (order: Order) => string
}

interface Earlier<Order> extends EarlierOrder {
  order: Order
  /** The number under which the order is paid. */
  number: string
  isMadeHere: boolean
  isTried: boolean
  /** Whether the server's answer to this order got lost. */
  isLost: boolean
}

/**
 * Finds or makes the order that the user wants to pay. An earlier order always ends before another one takes its place, so nobody can pay
 * both.
 */
export function useOrderToPay<Wanted extends object, Order extends { id?: string }>(
  kind: OrderKind<Wanted, Order>, payment: OrderPayment, owner?: Page,
) {
  const numberOf = (order: Order) => kind.numbersOf(order)[0]
  const made = useMadeOrder<Wanted, Order>(kind, numberOf, owner)

  /** `known` must be read before the first `await`, because the page may report one of the payments meanwhile. */
  async function loadEarlier(wanted: Wanted, known: KnownPayment[]) {
    const [madeNumber, latestNumber] = [made.find(), made.findLatest(wanted)]
    const rivals = known.filter(payment => !payment.isTold && kind.mayMatter?.(wanted, payment)).map(({ number }) => number)
    const numbers = [madeNumber ?? [], latestNumber ?? [], rivals].flat()
    const orders = await kind.load(wanted, [...new Set(numbers)])
    const lost = made.findLost(wanted, orders)

    function toEarlier(order: Order): Earlier<Order> | [] {
      const orderNumbers = kind.numbersOf(order)
      const payments = known.filter(({ number, subject }) =>
        orderNumbers.includes(number) && (!kind.subjectOf || !subject || subject === kind.subjectOf(number)))
      const tries = payments.filter(({ isTold }) => !isTold)
      const isRemembered = Boolean(madeNumber) && orderNumbers.includes(madeNumber!)
      const isTriedHere = tries.length > 0 && tries.every(({ isBegunHere }) => isBegunHere)
      const isMadeHere = isRemembered || isTriedHere
      const state = kind.stateOf(order)
      const number = isRemembered ? madeNumber! : payments[0]?.number ?? numberOf(order)
      const isLost = order === lost?.order
      const earlier = { order, number, state, isTold: tries.length < payments.length, isMadeHere, isTried: tries.length > 0, isLost }
      if (isMadeHere) {
        const isSame = isRemembered && made.wanted.value ? made.find(wanted) : compareRecords(wanted, order, kind.identifyBy) === 'same'
        return { ...earlier, origin: !isSame ? 'changed' : isTriedHere || !tries.length ? 'unchanged' : 'tried' }
      }
      if (latestNumber && orderNumbers.includes(latestNumber) && state === 'payable' && !payments.length) {
        return { ...earlier, origin: 'unchanged' }
      }
      if (!kind.replaces(wanted, order) || (isLost && lost!.isLeftToCreate)) return []
      return { ...earlier, origin: tries.length || isLost ? 'tried' : 'other' }
    }
    return { orders, earlier: orders.flatMap(toEarlier) }
  }

  function forget(order: Order) {
    if (kind.numbersOf(order).includes(made.find() ?? '')) made.forget()
  }

  /** Returns undefined after telling the user why there is nothing to pay. */
  async function orderFor(wanted: Wanted): Promise<{ number: string, order?: Order } | undefined> {
    const { orders, earlier } = await loadEarlier(wanted, payment.listKnown())
    const decision = decideOnOrders(earlier)
    if (decision.verdict === 'pay') {
      const { order, number } = decision.order
      made.keep(number, wanted)
      return { number, order }
    }
    if (decision.verdict === 'tell') {
      const { order, number, origin, isTold } = decision.order
      forget(order)
      // The page may have reported the payment since the tap.
      const isReported = !isTold && payment.isPaymentTold(number, kind.subjectOf?.(number))
      return void (isReported || await payment.showPaid({ ...kind.paidBy(order), orderId: number }, origin !== 'unchanged'))
    }
    if (decision.verdict === 'refer') return void kind.refer!(decision.order.order)

    const [replaced, expired] = [true, false].map(mustEnd =>
      decision.replaced.filter(({ state, isTried }) => (state === 'payable' || isTried) === mustEnd))
    const obstacle = replaced.length ? await kind.findObstacle(wanted, orders) : undefined
    if (obstacle) return void toast(obstacle)
    for (const { order, number, isLost } of replaced) {
      const hasEnded = await payment.endOrder({ ...kind.paidBy(order), orderId: number }, {
        subject: kind.subjectOf?.(number), cancel: () => kind.cancel(order), forget: () => forget(order),
      })
      if (!hasEnded) return
      if (isLost) made.forgetLost()
    }
    await Promise.allSettled(expired.map(({ order }) => kind.expire && quietly(() => kind.expire!(order))))

    const number = await made.create(wanted, sent => kind.create(sent).catch((error: ApiError) => {
      if (replaced.length && error.text) error.text += '（之前未支付的订单已取消）'
      throw error
    }))
    if (!number) return
    const missed = replaced.filter(({ order, isMadeHere }) => !isSameValue(kind.dayOf?.(order), kind.dayOf?.(wanted))
      || (!isMadeHere && compareRecords(wanted, order, kind.identifyBy) === 'other'))
    if (missed.length) toast(`已取消待支付的${kind.noun}：${missed.map(({ order }) => kind.describe(order)).join('、')}`)
    const find = () => kind.findNew(number, wanted)
    return { number, order: await quietly(find).catch(() => undefined) ?? await awaitArrival(find) }
  }

  return { made, orderFor }
}
