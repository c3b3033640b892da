/*
 * Finds the user's matching order on a machine or makes a new one, so that a repeated attempt
 * doesn't create a second wash.
 */
import { createWashCarOrder, type NewWash, type WashCarOrder } from '@/features/washCar/api/washCar'
import { orderCoupons } from '@/features/washCar/orderCoupons'
import { findRunning, isEnded, isPaidWash, isRecent, listNewWashes, listWashes } from '@/features/washCar/washes'
import { refusedWashes } from '@/features/washCar/washPayment'
import { sendOrFind } from '@/services/awaitArrival'

export const washCoupons = orderCoupons('wash')

/** The user's earlier order on this machine: a paid wash that isn't over, or a recent unpaid order for the same wash and coupon. */
function findOrder(orders: WashCarOrder[], { machineno, washCarType, amount, userCouponId }: NewWash, runTime?: number) {
  const isUnpaid = (order: WashCarOrder) =>
    order.id && !refusedWashes.has(order.id) && !isPaidWash(order) && !isEnded(order) && isRecent(order)
  // An order without an amount, or with 0, counts as having the same amount. The coupon comes from
  // the phone's own storage.
  const isSame = (order: WashCarOrder) => order.machineno === machineno && (order.washCarType ?? '') === washCarType
    && (Number(order.amount) || amount) === amount && washCoupons.of(order) === (userCouponId ?? '')
  return findRunning(orders, { machineno, runTime }) ?? orders.find(order => isUnpaid(order) && isSame(order))
}

/** Returns false if `mayOrder` doesn't allow another payment. */
export async function findOrMakeWash(wash: NewWash, mayOrder: (orderNo?: string) => Promise<boolean>) {
  const orders = await listWashes()
  const earlier = findOrder(orders, wash, wash.runTime)
  // A free wash or one that is already paid needs no permission from `mayOrder`.
  const mustPay = wash.amount > 0 && !(earlier && isPaidWash(earlier))
  if (mustPay && !await mayOrder(earlier?.orderNo)) return false
  if (earlier) return earlier
  // Must happen before the order is made: the new order is recognised by its absence from
  // `orders`.
  washCoupons.storeCoupon(wash.userCouponId ?? '', orders)
  // If the answer is lost, the search covers only orders that are not in `orders`.
  return sendOrFind(() => createWashCarOrder(wash), async () => findOrder(await listNewWashes(orders), wash))
}
