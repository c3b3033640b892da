import { couponsOf } from '../../sandbox/ground/coupons.ts'
import { tradesOf } from '../../sandbox/ground/payments.ts'
import type { World } from '../../sandbox/world.ts'
import type { ChangingScenario } from './changedOrders.ts'
import type { MindPlan } from './plan.ts'
import type { MadeOrder } from './scenarios.ts'

/** If the resident begins anew, an order takes the place of an earlier one only if both are for the same thing. */
function isForSame(one: MadeOrder, other: MadeOrder) {
  const [[start, end], [otherStart, otherEnd]] = [one, other].map(({ hours = ['0', '1'] }) => hours)
  return one.thing === other.thing && start < otherEnd && otherStart < end
}
const countThings = (orders: MadeOrder[]) =>
  orders.filter((order, index) => !orders.slice(0, index).some(other => isForSame(order, other))).length

/** Whether an order is left unpaid though the resident has another one with the same choices. */
export function hasRepeatedOrder(orders: MadeOrder[]) {
  const valid = orders.filter(({ state }) => state !== 'cancelled')
  return valid.some(order => order.state === 'unpaid' && valid.some(other => other !== order && other.choice === order.choice))
}

const listUsedCoupons = (world: World) => couponsOf(world).filter(({ userId, used }) => userId === '1' && used).map(({ id }) => id)

/** Returns a function that compares the money, the orders and the coupons after the resident has changed their mind. */
export function openAccounts(world: World, { made }: ChangingScenario, { mind, hasFaults }: {
  mind: MindPlan
  /** After a fault, an order or a coupon may be left over until the app is used again. */
  hasFaults: boolean
}) {
  const usedBefore = listUsedCoupons(world)
  /** A resident who has left the app by mistake begins anew too, but may have changed an order in the form before. */
  const neverChangesInForm = mind.beginsAnew
  /** Whether one of the order's payments has succeeded, or can still succeed. */
  const mayBePaid = ({ number }: MadeOrder) =>
    [...tradesOf(world).values()].some(({ payable, status }) => payable.orderNo === number && status !== 'closed')

  return ({ taken, refunded, repeated, extraOrders }: {
    /** How often money was taken, was paid back, and was knowingly paid again by the resident. */
    taken: number
    refunded: number
    repeated: number
    /** How often they wanted another order though they knew of an unpaid one. */
    extraOrders: number
  }) => {
    const { beginsAnew, changes, second } = mind
    const orders = made(world)
    const paid = orders.filter(({ state }) => state === 'paid')
    /**
     * What the resident changes in a form always replaces the order made there. If they have begun anew, an order that nobody has tried to
     * pay runs out by itself. All their orders stay if they wanted another one.
     */
    const mustEnd = (order: MadeOrder) =>
      !extraOrders && (!beginsAnew || (mayBePaid(order) && paid.some(other => isForSame(other, order))))
    const left = orders.filter(order => order.state === 'unpaid' && !order.staysUnpaid && mustEnd(order))
    // The opposite isn't checked, because the app may mark the coupon of a paid wash later.
    const holders = orders.filter(({ state }) => state !== 'cancelled')
    const lostCoupons = listUsedCoupons(world).filter(id => !usedBefore.includes(id) && !holders.some(({ coupon }) => coupon === id))
    const isLost = (order: MadeOrder) => order.state === 'cancelled' && !orders.some(other => other !== order && isForSame(other, order))
    const differences = [
      (taken - refunded < paid.length || taken - refunded > paid.length + repeated) && 'the money and the paid orders differ',
      !hasFaults && left.length && 'an unpaid order is left',
      neverChangesInForm && orders.some(isLost) && 'an order is cancelled, though nothing takes its place',
      second && !hasFaults && countThings(orders) < 2 && 'the app has made no order for the second thing',
      !hasFaults && lostCoupons.length && 'a coupon is used, but no order has it',
    ]
    return {
      /** How many things the resident has wanted and paid besides the first one. */
      otherThings: Math.max(0, beginsAnew && (second || changes.length) ? countThings(paid) - 1 : 0, Math.min(paid.length - 1, extraOrders)),
      summary: `money was taken ${taken} times${refunded ? `, and paid back ${refunded} times` : ''}; orders: ${orders.map(({ state }) => state).join(', ')}`,
      difference: differences.filter(Boolean).join('; '),
    }
  }
}
