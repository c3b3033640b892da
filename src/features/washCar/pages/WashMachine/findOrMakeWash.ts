import { createWashCarOrder, type NewWash, type WashCarOrder } from '@/features/washCar/api/washCar'
import { orderCoupons } from '@/features/washCar/orderCoupons'
import { findRunning, isEnded, isPaidWash, isRecent, listNewWashes, listWashes } from '@/features/washCar/washes'
import { refusedWashes } from '@/features/washCar/washPayment'
import { sendOrFind } from '@/services/awaitArrival'

export const washCoupons = orderCoupons('wash')

/**
 * Finds a wash that the user has already ordered on this machine: a paid one that isn't over, or the same unpaid one. An unpaid wash
 * without an id can't be paid, so it is ignored, and a new wash is ordered.
 */
function findOrder(orders: WashCarOrder[], { machineno, washCarType, amount, userCouponId }: NewWash, runTime?: number) {
  const isUnpaid = (order: WashCarOrder) =>
    order.id && !refusedWashes.has(order.id) && !isPaidWash(order) && !isEnded(order) && isRecent(order)
  const isSame = (order: WashCarOrder) => order.machineno === machineno && (order.washCarType ?? '') === washCarType
    && (Number(order.amount) || amount) === amount && washCoupons.of(order) === (userCouponId ?? '')
  return findRunning(orders, { machineno, runTime }) ?? orders.find(order => isUnpaid(order) && isSame(order))
}

/** Returns the wash that the user pays now. If an earlier try has already ordered it, no second wash is ordered. */
export async function findOrMakeWash(wash: NewWash) {
  const orders = await listWashes()
  const earlier = findOrder(orders, wash, wash.runTime)
  if (earlier) return earlier
  washCoupons.note(wash.userCouponId ?? '', orders)
  return sendOrFind(() => createWashCarOrder(wash), async () => findOrder(await listNewWashes(orders), wash))
}
