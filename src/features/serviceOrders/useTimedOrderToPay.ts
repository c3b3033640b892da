import { onScopeDispose } from 'vue'
import { isRecordGone, isUnanswered, leaveFailureToCaller, quietly, showFailure, type ApiError } from '@/api/failures'
import { useIsOnTop } from '@/composables/useIsOnTop'
import { useOrderToPay, type OrderForm, type OrderKind } from '@/composables/useOrderToPay'
import { toast } from '@/platform/dialogs'
import { awaitArrival } from '@/services/awaitArrival'
import type { useServicePayment } from './orderPayment'
import type { TimedOrders } from './timedOrders'
import { useSourcePage } from './useSourcePage'

interface Numbered { id: string, payTimeOutCountDown?: number }

/** `list` returns the user's unpaid orders. */
export interface TimedOrderKind<Wanted extends object, Order extends Numbered>
  extends Omit<OrderKind<Wanted, Order>, 'load' | 'numbersOf' | 'stateOf' | 'expire' | 'findNew'> {
  orders: TimedOrders<Order>
}

/** The page that opened the form keeps the order, because the user may go back there to choose another option. */
export function useTimedOrderToPay<Wanted extends object, Order extends Numbered, Coupon extends { id: string }>(
  { orders, ...kind }: TimedOrderKind<Wanted, Order>, payment: ReturnType<typeof useServicePayment>,
  { forgetEntries = () => {}, ...form }: Omit<OrderForm<Coupon>, 'owner'> & { forgetEntries?: () => void },
) {
  const isOnTop = useIsOnTop()
  /** The latest order that the server has returned. */
  let loaded = ''
  function finish() {
    made.forget()
    forgetEntries()
  }
  const showPaid: typeof payment.showPaid = (order, isOther) => {
    if (!isOther) finish()
    return payment.showPaid(order, isOther)
  }

  /** Some servers find a new order only after a moment. */
  const awaitNew = (number: string) => awaitArrival(() => orders.get(number))
  async function load(number: string): Promise<Order | undefined> {
    try {
      const order = await leaveFailureToCaller(() => orders.get(number))
        ?? (number === made.findNumber() && number !== loaded ? await awaitNew(number) : undefined)
      if (order) loaded = number
      return order
    } catch (error) {
      // If the server refuses to show an old order, the order can't be paid any more.
      if (isRecordGone(error as ApiError) || !(isUnanswered(error) || orders.mayBePaid(number))) return
      showFailure(error)
      throw error
    }
  }
  const { made, held, orderFor, wantsNewOrder, askAboutUnpaid, heldCoupon } = useOrderToPay<Wanted, Order, Coupon>({
    ...kind,
    load,
    numbersOf: ({ id }) => [id],
    stateOf: order => orders.isPaid(order) ? 'paid' : orders.isPayable(order) ? 'payable' : orders.isUnpaid(order) ? 'late' : 'ended',
    expire: ({ id }) => orders.expire(id),
    findNew: number => orders.get(number),
  }, { ...payment, showPaid }, { ...form, owner: useSourcePage() })

  onScopeDispose(() => {
    const number = made.findNumber()
    if (number && orders.isKnownPaid(number)) finish()
  })

  async function findOrMake(wanted: Wanted): Promise<Order | undefined> {
    const found = await wantsNewOrder() && await orderFor(wanted)
    if (!found) return
    const { number, order } = found
    if (!order) return void toast('订单已提交，正在处理，请稍后再点支付')
    loaded = number
    if (orders.isPayable(order)) return order
    made.forget()
    toast('订单已超时，请重新下单')
  }

  async function checkMade() {
    const number = made.findNumber()
    const order = number && await quietly(() => orders.get(number)).catch(() => undefined)
    if (!order || made.findNumber() !== number || !isOnTop()) return
    loaded = number
    if (orders.isPayable(order)) return
    // The user may just have paid, so the order is kept until the result is known.
    if (orders.isUnpaid(order) && orders.mayBePaid(number)) return void toast('支付时间已过，正在查询支付结果')
    // The user may have read of the payment, and stayed on this form.
    if (orders.isPaid(order)) return payment.isPaymentTold(number) ? undefined : showPaid(kind.paidBy(order))
    made.forget()
    if (!orders.isUnpaid(order)) return
    toast('订单已超时，请重新下单')
    await orders.expire(number)
  }
  async function check() {
    await checkMade()
    if (isOnTop()) askAboutUnpaid()
  }

  return { held, numberOf: () => made.findNumber(), findOrMake, check, finish, heldCoupon }
}
