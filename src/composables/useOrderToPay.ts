import { computed, ref, shallowRef, watch, type Ref } from 'vue'
import { isUnanswered, type ApiError } from '@/api/failures'
import { quietly } from '@/api/request'
import { toast } from '@/platform/dialogs'
import type { Page } from '@/platform/pages'
import { awaitArrival } from '@/services/awaitArrival'
import type { KnownPayment, defineOrderPayment } from '@/services/payment/definePayment'
import { decideOnOrders, originOf, type EarlierOrder, type OrderState, type OrderTraits } from '@/services/payment/earlierOrders'
import { findOrder, rememberOrder, type MadeOrder } from '@/services/payment/ordersWithCoupons'
import type { LostRecordSearch } from '@/services/sendOnce'
import { compareRecords, isSameValue } from '@/utils/sameValue'
import { useMadeOrder } from './useMadeOrder'

export type OrderPayment = Pick<
  ReturnType<ReturnType<typeof defineOrderPayment>>, 'listKnownPayments' | 'endOrder' | 'showPaid' | 'isPaymentTold'
>

/** Describes one kind of orders that the server can cancel, such as visits or bookings of a court. */
export interface OrderKind<Wanted extends object, Order extends { id?: string }>
  extends Pick<LostRecordSearch<Wanted, Order>, 'name' | 'list' | 'identifyBy' | 'filledByApp'> {
  /** "预约" or "订单". */
  noun: string
  /** Loads the user's earlier orders that may matter for the new one, at least those with the `numbers`. */
  load: (numbers: string[]) => Promise<Order[]>
  /** Whether an open payment may be for an order that is in the way. Only needed if `load` loads each order by its number. */
  mustLoad?: (wanted: Wanted, payment: KnownPayment) => boolean
  /** All numbers under which the phone may know the order. The first one is used for payments. */
  numbersOf: (order: Order) => string[]
  /** The subject of the order's payments. Only needed if orders with the same number exist that are of another kind. */
  subjectOf?: (number: string) => string
  stateOf: (order: Order) => OrderState
  /** Whether the new order takes the place of an order that was begun elsewhere. */
  takesPlaceOf: (wanted: Wanted, earlier: Order) => boolean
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
  /** The day and the place. If the user has changed these, they read that the earlier order is cancelled. */
  occasionOf?: (order: Partial<Wanted> | Order) => unknown
  describe: (order: Order) => string
}

interface CouponUse<Wanted, Coupon> {
  /** The entries so far, as in `orderFor`. */
  chosen: () => Partial<Wanted> | undefined
  /** The price without a coupon, or undefined while it loads. */
  price: () => number | undefined
  /** Returns the coupon with its discount for the new order. `ordered` has the entries of the unpaid one. */
  adapt?: (coupon: Coupon, ordered: Wanted) => Coupon
  /** Returns false if the new order can't use the coupon, for example because its price is too low. */
  isUsable: (coupon: Coupon) => boolean
  /** The coupon that the app has chosen. If the user removes it, it isn't chosen again. Only needed if this choice outlives the page. */
  suggestedId?: Ref<string | undefined>
}

interface Earlier<Order> extends EarlierOrder, OrderTraits {
  order: Order
  /** The number under which the order is paid. */
  number: string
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
  /** The unpaid order whose coupon the new one can take over. It stays here until the server has answered the new order. */
  const couponHolder = shallowRef<MadeOrder<Wanted>>()
  /** Once an order was sent with the coupon that the user saw, the app doesn't change their choice. */
  let isCouponSettled = Boolean(made.wanted.value)
  const listPayments = () => payment.listKnownPayments()
    .filter(({ number, subject }) => !kind.subjectOf || !subject || subject === kind.subjectOf(number))
  /** After an hour, a payment no longer matters for other orders. */
  const isBeingPaid = ({ isTold, isRecent }: KnownPayment) => !isTold && isRecent

  async function loadEarlier(wanted: Wanted, chosen: Wanted) {
    // All this is read before the first `await`, because the page may report one of the payments meanwhile.
    const known = listPayments()
    const [madeNumber, latestNumber] = [made.findNumber(), made.findLatestNumber(wanted)]
    const triedNumbers = known.filter(payment => !payment.isTold && kind.mustLoad?.(wanted, payment)).map(({ number }) => number)
    const numbers = [madeNumber ?? [], latestNumber ?? [], triedNumbers].flat()
    const orders = await kind.load([...new Set(numbers)])
    const lost = made.findLost(wanted, orders)
    // What the app has suggested replaces only one order: the one whose payment began last.
    const latestTried = known.filter(isBeingPaid)
      .flatMap(({ number }) => orders.find(order => kind.numbersOf(order).includes(number)) ?? [])
      .find(order => kind.stateOf(order) !== 'ended' && kind.takesPlaceOf(chosen, order))

    function describe(order: Order) {
      const isNumbered = (number?: string) => number !== undefined && kind.numbersOf(order).includes(number)
      const payments = known.filter(({ number }) => isNumbered(number))
      const tries = payments.filter(({ isTold }) => !isTold)
      const isRemembered = isNumbered(madeNumber)
      const isLost = order === lost?.order
      return {
        order,
        isRemembered,
        isLatest: isNumbered(latestNumber),
        isSame: isRemembered && made.wanted.value
          ? made.findNumber(wanted) !== undefined : compareRecords(wanted, order, kind.identifyBy) === 'same',
        number: isRemembered ? madeNumber! : payments[0]?.number ?? numberOf(order),
        state: kind.stateOf(order),
        isTold: tries.length < payments.length,
        isTried: tries.length > 0,
        isFromHere: tries.length ? tries.every(({ isBegunHere }) => isBegunHere) : isRemembered,
        isLost,
        isInTheWay: kind.takesPlaceOf(order === latestTried ? chosen : wanted, order) && !(isLost && lost!.isLeftToCreate),
      }
    }

    const earlier = orders.map(describe).flatMap((order): Earlier<Order> | [] => {
      const origin = originOf(order)
      return origin ? { ...order, origin } : []
    })
    return { orders, earlier }
  }

  function forget(order: Order) {
    if (kind.numbersOf(order).includes(made.findNumber() ?? '')) made.forget()
  }

  async function tellPaid({ order, number, origin, isTold }: Earlier<Order>) {
    forget(order)
    // The page may have reported the payment since the tap.
    if (!isTold && payment.isPaymentTold(number, kind.subjectOf?.(number))) return
    await payment.showPaid({ ...kind.paidBy(order), orderId: number }, origin !== 'unchanged')
  }

  function nameCancelled(orders: Earlier<Order>[]) {
    if (orders.length) toast(`已取消待支付的${kind.noun}：${orders.map(({ order }) => kind.describe(order)).join('、')}`)
  }

  /** Returns false after telling the user why one of the orders can't be cancelled. */
  async function cancelAll(orders: Earlier<Order>[]) {
    // The user may have paid one that they have tried to pay. Then the others stay.
    const inTurn = [...orders.filter(({ isTried }) => isTried), ...orders.filter(({ isTried }) => !isTried)]
    for (const { order, number, isLost } of inTurn) {
      const hasEnded = await payment.endOrder({ ...kind.paidBy(order), orderId: number }, {
        subject: kind.subjectOf?.(number), cancel: () => kind.cancel(order), forget: () => forget(order),
      })
      if (!hasEnded) {
        nameCancelled(inTurn.slice(0, inTurn.findIndex(other => other.order === order)))
        return false
      }
      if (isLost) made.forgetLost()
    }
    return true
  }

  /** The user reads which orders are cancelled, unless they have just changed them in this form. */
  function tellCancelled(orders: Earlier<Order>[], wanted: Wanted) {
    nameCancelled(orders.filter(({ order, isFromHere }) => !isSameValue(kind.occasionOf?.(order), kind.occasionOf?.(wanted))
      || (!isFromHere && compareRecords(wanted, order, kind.identifyBy) === 'other')))
  }

  /**
   * Returns undefined after telling the user why there is nothing to pay. `chosen` is `wanted` without what the app may have suggested
   * before it knew the user's orders. It replaces the order that the user has just tried to pay, but only the latest one.
   */
  async function orderFor(wanted: Wanted, chosen = wanted): Promise<{ number: string, order?: Order } | undefined> {
    const { orders, earlier } = await loadEarlier(wanted, chosen)
    const decision = decideOnOrders(earlier)
    if (decision.verdict === 'tell') return void await tellPaid(decision.order)
    if (decision.verdict === 'refer') return void kind.refer!(decision.order.order)

    const { order: unchanged, replaced } = decision
    // Nobody can pay these any more.
    const expired = replaced.filter(({ state, isTried }) => state === 'late' && !isTried)
    const cancelled = replaced.filter(order => !expired.includes(order))
    const obstacle = cancelled.length && !unchanged ? await kind.findObstacle(wanted, orders) : undefined
    if (obstacle) return void toast(obstacle)
    if (!await cancelAll(cancelled)) return
    isCouponSettled = true
    await Promise.allSettled(expired.map(({ order }) => kind.expire && quietly(() => kind.expire!(order))))

    const number = unchanged?.number ?? await made.create(wanted, sent => kind.create(sent).catch((error: ApiError) => {
      // The coupon of the cancelled order is free now, or the server has refused it.
      if (!isUnanswered(error)) couponHolder.value = undefined
      if (cancelled.length && error.text) error.text += '（之前未支付的订单已取消）'
      throw error
    }))
    if (!number) return
    tellCancelled(cancelled, wanted)
    if (unchanged) {
      made.keep(number, wanted)
      return { number, order: unchanged.order }
    }
    const find = () => kind.findNew(number, wanted)
    return { number, order: await quietly(find).catch(() => undefined) ?? await awaitArrival(find) }
  }

  /**
   * If the new order would replace an unpaid one, the coupon of that one is chosen from the start, because the server doesn't offer it. The
   * user can take another one, or none. Returns the coupon of the unpaid order.
   */
  function useReservedCoupon<Coupon extends { id: string }>(
    coupon: Ref<Coupon | undefined>, {
      chosen, price, adapt = coupon => coupon, isUsable, suggestedId = ref(),
    }: CouponUse<Wanted, Coupon>,
  ) {
    watch(made.wanted, (wanted?: Wanted & { userCouponId?: string }) => {
      const number = made.findNumber()
      if (!wanted || !number) return
      const used = coupon.value?.id === wanted.userCouponId ? coupon.value : undefined
      couponHolder.value = findOrder<Wanted>(kind.name, number) ?? rememberOrder(kind.name, { number, wanted, coupon: used })
    }, { immediate: true, flush: 'sync' })

    const reserved = computed(() => couponHolder.value?.coupon && adapt(couponHolder.value.coupon as Coupon, couponHolder.value.wanted))
    const findUsable = () => reserved.value && isUsable(reserved.value) ? reserved.value : undefined
    // The user may have gone back and chosen another option, for which the discount differs.
    watch(reserved, () => {
      if (coupon.value && coupon.value.id === reserved.value?.id) coupon.value = findUsable()
    })

    function findHolder() {
      const wanted = chosen() as Wanted | undefined
      return wanted && listPayments().filter(isBeingPaid).flatMap(({ number }) => findOrder<Wanted>(kind.name, number) ?? [])
        .find(remembered => kind.takesPlaceOf(wanted, remembered.wanted as object as Order))
    }
    const countTold = () => listPayments().filter(({ isTold }) => isTold).length
    watch([() => JSON.stringify(chosen()), price, countTold], () => {
      if (made.wanted.value || (couponHolder.value && price() === undefined)) return
      couponHolder.value = findHolder()
      if (isCouponSettled || coupon.value?.id !== suggestedId.value) return
      coupon.value = findUsable()
      suggestedId.value = coupon.value?.id
    }, { immediate: true })
    return reserved
  }

  return { made, orderFor, useReservedCoupon }
}
