import { createWashCarOrder, listWashCarOrders, type NewWash, type WashCarOrder } from '@/features/washCar/api/washCar'
import { orderCoupons } from '@/features/washCar/orderCoupons'
import { isEnded, isRecent, isUnderway } from '@/features/washCar/washes'
import { sendOrFind } from '@/services/awaitArrival'

export const washCoupons = orderCoupons('wash')

const listOrders = async () => (await listWashCarOrders({ pageNum: 1, pageSize: 20 })).rows

/**
 * The user's wash on this machine: one that is paid, or the same one that an earlier try has left unpaid. That is paid by its
 * id, which not every list tells: then another one is made, as nobody pays for both.
 */
function findOrder(orders: WashCarOrder[], { machineno, washCarType, amount, userCouponId }: NewWash) {
  const isSame = (order: WashCarOrder) => order.id && !isEnded(order) && (order.washCarType ?? '') === washCarType
    && (Number(order.amount) || amount) === amount && washCoupons.of(order) === (userCouponId ?? '')
  const here = orders.filter(order => order.machineno === machineno && isRecent(order))
  return here.find(isUnderway) ?? here.find(isSame)
}

/** The wash to be paid, which is ordered once however often that is tried. */
export async function orderFor(wash: NewWash) {
  const orders = await listOrders()
  const earlier = findOrder(orders, wash)
  if (earlier) return earlier
  washCoupons.note(wash.userCouponId ?? '', orders)
  return sendOrFind(() => createWashCarOrder(wash), async () => findOrder(await listOrders(), wash))
}
