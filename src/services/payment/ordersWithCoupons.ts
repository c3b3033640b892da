/** Remembers the users' orders with their coupons until the app closes, because the server's lists leave out those of unpaid orders. */
import { userKey } from '@/store/userKey'

export interface MadeOrder<Wanted = unknown> {
  number: string
  wanted: Wanted
  coupon?: { id: string }
}

/** The newest order comes first. The `owner` consists of the user and the kind of order. */
const orders: (MadeOrder & { owner: string })[] = []

export function rememberOrder<Wanted>(kind: string, order: MadeOrder<Wanted>) {
  orders.unshift({ ...order, owner: userKey(kind) })
  return order
}

export const findOrder = <Wanted>(kind: string, wantedNumber: string) =>
  orders.find(({ owner, number }) => owner === userKey(kind) && number === wantedNumber) as MadeOrder<Wanted> | undefined

export const listReservedCoupons = (kind: string, isPaid: (number: string) => boolean) => orders.flatMap((order) => {
  const { owner, number, coupon } = order
  // Only the latest order with a coupon can still hold it.
  const isLatest = coupon && orders.find(other => other.coupon?.id === coupon.id) === order
  return isLatest && owner === userKey(kind) && !isPaid(number) ? [coupon] : []
})
