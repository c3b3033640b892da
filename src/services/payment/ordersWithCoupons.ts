/** Remembers the users' orders with their coupons until the app closes, because the server's lists leave out those of unpaid orders. */
import { userKey } from '@/store/userKey'

interface Identified { id: string }
export interface MadeOrder<Wanted, Coupon> {
  number: string
  wanted: Wanted
  coupon?: Coupon
}

/** The newest order comes first. The `owner` consists of the user and the kind of order. */
const orders: (MadeOrder<unknown, Identified> & { owner: string })[] = []

export function rememberOrder(kind: string, order: MadeOrder<unknown, Identified>) {
  if (!findOrder(kind, order.number)) orders.unshift({ ...order, owner: userKey(kind) })
}

export const findOrder = <Wanted, Coupon extends Identified>(kind: string, wantedNumber: string) =>
  orders.find(({ owner, number }) => owner === userKey(kind) && number === wantedNumber) as MadeOrder<Wanted, Coupon> | undefined

export const listReservedCoupons = <Coupon extends Identified>(kind: string, isPaid: (number: string) => boolean) =>
  orders.flatMap((order) => {
    const { owner, number, coupon } = order
    // If several orders have had the same coupon, the earlier ones are cancelled.
    const isLatest = coupon && orders.find(other => other.coupon?.id === coupon.id) === order
    return isLatest && owner === userKey(kind) && !isPaid(number) ? [coupon as Coupon] : []
  })
