import { createWashCarOrder, type NewWash, type WashCarOrder } from '@/features/washCar/api/washCar'
import { orderCoupons } from '@/features/washCar/orderCoupons'
import { findRunning, isEnded, isPaidWash, isRecent, listNewWashes, listWashes } from '@/features/washCar/washes'
import { refusedWashes } from '@/features/washCar/washPayment'
import { sendOrFind } from '@/services/awaitArrival'

export const washCoupons = orderCoupons('wash')

/**
 * Finds the user's wash on this machine: a paid one, or the same unpaid one from an earlier try. An unpaid one needs its id for the
 * payment. If the list lacks the id, a new wash is ordered, and the old one stays unpaid.
 */
function findOrder(orders: WashCarOrder[], { machineno, washCarType, amount, userCouponId }: NewWash, runTime?: number) {
  const isUnpaid = (order: WashCarOrder) =>
    order.id && !refusedWashes.has(order.id) && !isPaidWash(order) && !isEnded(order) && isRecent(order)
  const isSame = (order: WashCarOrder) => order.machineno === machineno && (order.washCarType ?? '') === washCarType
    && (Number(order.amount) || amount) === amount && washCoupons.of(order) === (userCouponId ?? '')
  return findRunning(orders, { machineno, runTime }) ?? orders.find(order => isUnpaid(order) && isSame(order))
}

/** Returns the wash to be paid. It is ordered only once, even after several tries. */
export async function findOrMakeWash(wash: NewWash) {
  const orders = await listWashes()
  const earlier = findOrder(orders, wash, wash.runTime)
  if (earlier) return earlier
  washCoupons.note(wash.userCouponId ?? '', orders)
  return sendOrFind(() => createWashCarOrder(wash), async () => findOrder(await listNewWashes(orders), wash))
}
