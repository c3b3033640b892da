import { couponsOf } from '../../sandbox/ground/coupons.ts'
import { tradesOf } from '../../sandbox/ground/payments.ts'
import type { World } from '../../sandbox/world.ts'
import type { ChangingScenario, MadeOrder } from './changedOrders.ts'

const listUsedCoupons = (world: World) => couponsOf(world).filter(({ userId, used }) => userId === '1' && used).map(({ id }) => id)

/** Returns a function that compares the money, the orders and the coupons after the resident has changed their mind. */
export function openAccounts(world: World, { made }: ChangingScenario, { beginsAnew, hasFaults }: {
  beginsAnew: boolean
  /** After a fault, an order or a coupon may be left over until the app is used again. */
  hasFaults: boolean
}) {
  const usedBefore = listUsedCoupons(world)
  /** Whether one of the order's payments has succeeded, or can still succeed. */
  const mayBePaid = ({ number }: MadeOrder) =>
    [...tradesOf(world).values()].some(({ payable, status }) => payable.orderNo === number && status !== 'closed')

  /** The arguments are how often money was taken, was paid back, and was knowingly paid again by the resident. */
  return ({ taken, refunded, repeated }: Record<'taken' | 'refunded' | 'repeated', number>) => {
    const orders = made(world)
    const paid = orders.filter(({ state }) => state === 'paid')
    const isFor = (field: 'time' | 'venueDay', order: MadeOrder) => paid.some(other => other[field] === order[field])
    /** If nobody has tried to pay an order, and the resident has begun anew, the order runs out by itself. */
    const mustEnd = (order: MadeOrder) =>
      beginsAnew ? isFor('time', order) && mayBePaid(order) : isFor('venueDay', order) || mayBePaid(order)
    const left = orders.filter(order => order.state === 'unpaid' && !order.staysUnpaid && mustEnd(order))
    // The opposite isn't checked, because the app may mark the coupon of a paid wash later.
    const holders = orders.filter(({ state }) => state !== 'cancelled')
    const lostCoupons = listUsedCoupons(world).filter(id => !usedBefore.includes(id) && !holders.some(({ coupon }) => coupon === id))
    const differences = [
      (taken - refunded < paid.length || taken - refunded > paid.length + repeated) && 'the money and the paid orders differ',
      !hasFaults && left.length && 'an unpaid order is left',
      !hasFaults && lostCoupons.length && 'a coupon is used, but no order has it',
    ]
    return {
      /** The bookings that the resident has begun anew for another time. They may pay for each of them. */
      ownBookings: beginsAnew && paid.length ? new Set(paid.map(({ time }) => time)).size - 1 : 0,
      summary: `money was taken ${taken} times${refunded ? `, and paid back ${refunded} times` : ''}; orders: ${orders.map(({ state }) => state).join(', ')}`,
      difference: differences.filter(Boolean).join('; '),
    }
  }
}
