import { computed, shallowRef, type Ref } from 'vue'
import { isUnanswered, quietly, type ApiError } from '@/api/failures'
import { toast } from '@/platform/dialogs'
import type { Page } from '@/platform/pages'
import { awaitArrival } from '@/services/awaitArrival'
import type { LostRecordSearch } from '@/services/lostRecord'
import { forgetOrder } from '@/services/payment/unpaidOrders'
import { compareRecords, isSameValue } from '@/utils/sameValue'
import { useMadeOrder } from './useMadeOrder'
import { useUnpaidOrders, type OrderPayment, type Timed, type UnpaidOrderKind } from './useUnpaidOrders'

/** "late" means that the order is unpaid, and its time to pay is over. */
export type OrderState = 'payable' | 'late' | 'paid' | 'ended'

/** Describes one kind of orders that the server can cancel, such as visits or bookings of a court. */
export interface OrderKind<Wanted extends object, Order extends { id?: string }>
  extends UnpaidOrderKind<Wanted, Order>, Pick<LostRecordSearch<Wanted, Order>, 'identifyBy' | 'filledByApp'> {
  stateOf: (order: Order) => OrderState
  /** Returns why the server would refuse the new order even if the earlier one is cancelled. */
  findObstacle: (wanted: Wanted, earlier: Order) => Promise<string | undefined>
  cancel: (order: Order) => Promise<unknown>
  /** Ends an order whose time to pay is over. Missing if the server does that by itself. */
  expire?: (order: Order) => Promise<unknown>
  create: (wanted: Wanted) => Promise<string | undefined>
  /** Loads the new order. */
  findNew: (number: string, wanted: Wanted) => Promise<Order | undefined>
  paidBy: (order: Order) => Parameters<OrderPayment['showPaid']>[0]
  /** The day and the place. If the user has changed these, they read that the earlier order is cancelled. */
  occasionOf?: (order: Partial<Wanted> | Order) => unknown
}

interface Identified { id: string }

export interface OrderForm<Coupon extends Identified> {
  /** What the form sells, in each form that `thingOf` may return. */
  things: () => (string | undefined)[]
  coupon?: Readonly<Ref<Coupon | undefined>>
  /** The page that keeps the order and the entries. By default, the form keeps them itself. */
  owner?: Page
}

/**
 * Makes the order that the user wants to pay. If they change something in the form and tap "pay" again, the new order replaces the earlier
 * one. Orders that they have made elsewhere stay: the app asks about them, and the user decides.
 */
export function useOrderToPay<Wanted extends object, Order extends { id?: string } & Timed, Coupon extends Identified>(
  kind: OrderKind<Wanted, Order>, payment: OrderPayment, { things, coupon, owner }: OrderForm<Coupon>,
) {
  const numberOf = (order: Order) => kind.numbersOf(order)[0]
  const made = useMadeOrder<Wanted, Order>({ ...kind, numberOf }, owner)
  // Without the entries, this form can't show the order, which then counts as an earlier one. Delete this line in March 2027, because only
  // earlier releases have stored such orders.
  if (!owner && !made.order.value?.wanted) made.forget()
  /** What this form is ordering, or the `lost` order. */
  const ordering = shallowRef<{ wanted: Wanted, coupon?: Coupon }>()
  /** The order that this form has sent without an answer. */
  let lost: typeof ordering.value
  const unpaid = useUnpaidOrders(kind, payment, {
    things, owner,
    isMadeHere: numbers => numbers.includes(made.findNumber() ?? ''),
    onLostFound(order) {
      if (lost) made.keep(numberOf(order), lost.wanted, lost.coupon)
      ordering.value = lost = undefined
    },
  })

  async function findMade(wanted: Wanted) {
    const number = made.findNumber()
    if (!number) return
    const numbered = { numbers: [number], subjectOf: kind.subjectOf }
    // All this is read before the next `await`, because the page may report the payment meanwhile.
    const isTold = payment.isPaymentTold(number, kind.subjectOf?.(number))
    const { wanted: ordered } = made.order.value!
    const isElsewhere = payment.isBeingPaidElsewhere(numbered)
    const isTried = payment.isBeingPaid(numbered)
    const record = await kind.load(number)
    // Earlier releases didn't store the entries, so only the server may know them. In March 2027, `made.isSame(ordered, wanted)` is enough.
    const isUnchanged = ordered ? made.isSame(ordered, wanted) : record && compareRecords(wanted, record, kind.identifyBy) === 'same'
    const isSame = Boolean(isUnchanged) && !isElsewhere
    const state = record && !isTold ? kind.stateOf(record) : isTold && isSame ? 'paid' : 'ended'
    return record && { record, number, isTold, isSame, isTried, state }
  }
  type MadeHere = NonNullable<Awaited<ReturnType<typeof findMade>>>

  async function tellPaid({ record, number, isTold, isSame }: MadeHere) {
    made.forget()
    // The page may have reported the payment since the tap.
    if (!isTold && payment.isPaymentTold(number, kind.subjectOf?.(number))) return
    await payment.showPaid({ ...kind.paidBy(record), number }, !isSame)
  }

  /** Returns false after telling the user why the order stays. */
  async function replace({ record, number, isTried, state }: MadeHere, wanted: Wanted) {
    // Nobody can pay this order any more.
    if (state === 'late' && !isTried) {
      await quietly(async () => kind.expire?.(record)).catch(() => {})
      return true
    }
    const obstacle = await kind.findObstacle(wanted, record)
    if (obstacle) {
      toast(obstacle)
      return false
    }
    return payment.endOrder({ ...kind.paidBy(record), number }, {
      subject: kind.subjectOf?.(number), cancel: () => kind.cancel(record), forget: made.forget,
    })
  }

  async function create(wanted: Wanted, isReplacing: boolean) {
    const number = await made.create(wanted, async (sent) => {
      if (kind.amountOf(sent)) unpaid.remember(sent)
      return kind.create(sent).catch((error: ApiError) => {
        if (isReplacing && error.text) error.text += '（之前未支付的订单已取消）'
        lost = isUnanswered(error) ? ordering.value : undefined
        if (!lost) forgetOrder(kind.name)
        throw error
      })
    }, ordering.value?.coupon)
    if (!number) return
    lost = undefined
    forgetOrder(kind.name)
    if (kind.amountOf(wanted)) unpaid.remember(wanted, [number])
    return number
  }

  async function findOrMake(wanted: Wanted): Promise<{ number: string, order?: Order } | undefined> {
    const earlier = await findMade(wanted)
    if (earlier?.state === 'paid') return void await tellPaid(earlier)
    if (earlier?.isSame && earlier.state === 'payable') return { number: earlier.number, order: earlier.record }
    const isReplacing = Boolean(earlier && earlier.state !== 'ended')
    // An order that has ended holds no hours and no coupon any more.
    if (!isReplacing) made.forget()
    else if (!await replace(earlier!, wanted)) return
    const number = await create(wanted, isReplacing)
    if (!number) return
    if (isReplacing && !isSameValue(kind.occasionOf?.(earlier!.record), kind.occasionOf?.(wanted))) {
      toast(`已取消待支付的${kind.noun}：${kind.describe(earlier!.record)}`)
    }
    const find = () => kind.findNew(number, wanted)
    const record = await quietly(find).catch(() => undefined) ?? await awaitArrival(find)
    if (record && kind.stateOf(record) !== 'payable') forgetOrder(kind.name, [number])
    else if (record) unpaid.remember({ ...wanted, ...record }, [number, ...kind.numbersOf(record)])
    return { number, order: record }
  }

  /** Returns undefined after telling the user why there is nothing to pay. Call `wantsNewOrder` first. */
  async function orderFor(wanted: Wanted) {
    ordering.value = { wanted, coupon: coupon?.value }
    return findOrMake(wanted).finally(() => (ordering.value = lost))
  }

  return {
    made, orderFor, askAboutUnpaid: unpaid.askAboutUnpaid, wantsNewOrder: unpaid.wantsNewOrder,
    /** The entries of the order that this form has made, or else of the one that it is making. A new order can have its hours. */
    held: computed(() => (made.order.value ?? ordering.value)?.wanted),
    /** The server doesn't offer this coupon, because the order that this form has made holds it. A new order can have it. */
    heldCoupon: computed(() => (ordering.value ?? made.order.value)?.coupon as Coupon | undefined),
  }
}
