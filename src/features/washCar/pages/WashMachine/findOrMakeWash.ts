import { createWashCarOrder, type NewWash, type WashCarOrder } from '@/features/washCar/api/washCar'
import { orderCoupons } from '@/features/washCar/orderCoupons'
import { findRunning, isEnded, isPaidWash, isRecent, listNewWashes, listWashes } from '@/features/washCar/washes'
import { refusedWashes } from '@/features/washCar/washPayment'
import { sendOrFind } from '@/services/awaitArrival'

export const washCoupons = orderCoupons('wash')

/**
 * Finds a wash that the user has already ordered on this machine. It is either a paid wash that isn't over, or a recent unpaid one with the
 * same program, price and coupon. An unpaid wash without an id can't be paid, so it doesn't count.
 */
function findOrder(orders: WashCarOrder[], { machineno, washCarType, amount, userCouponId }: NewWash, runTime?: number) {
  const isUnpaid = (order: WashCarOrder) =>
    order.id && !refusedWashes.has(order.id) && !isPaidWash(order) && !isEnded(order) && isRecent(order)
  const isSame = (order: WashCarOrder) => order.machineno === machineno && (order.washCarType ?? '') === washCarType
    && (Number(order.amount) || amount) === amount && washCoupons.of(order) === (userCouponId ?? '')
  return findRunning(orders, { machineno, runTime }) ?? orders.find(order => isUnpaid(order) && isSame(order))
}

/** Orders a wash and returns the order. If the user has already ordered the same wash in an earlier try, it returns that order. */
export async function findOrMakeWash(wash: NewWash) {
  const orders = await listWashes()
  // The machine is free. So a wash that is older than `runTime` has ended, even if its status says that it is running.
  const earlier = findOrder(orders, wash, wash.runTime)
  if (earlier) return earlier
  washCoupons.storeCoupon(wash.userCouponId ?? '', orders)
  return sendOrFind(() => createWashCarOrder(wash), async () => findOrder(await listNewWashes(orders), wash))
}
