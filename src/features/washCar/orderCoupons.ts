/**
 * Stores on the phone which coupon was used for an order, because the server's order doesn't contain it. When the user tries again to pay,
 * the app continues an unpaid order only if it has the coupon that they have chosen now.
 */
import { getStorage, setStorage } from '@/platform/storage'
import { userKey } from '@/store/userKey'

/** An entry is stored just before an order is made. So it doesn't have the order's number yet. */
interface Entry {
  /** The coupon's id, or "" if the order has no coupon. */
  couponId: string
  /** The orders that existed before the new one. An order that isn't in this list is the new one. */
  before: string[]
}

interface Order { id?: string, orderNo: string }
const keyOf = ({ id, orderNo }: Order) => id ?? orderNo

export function orderCoupons(kind: 'wash' | 'package') {
  const read = () => getStorage<Entry[]>(userKey(`${kind}OrderCoupons`)) || []
  return {
    /** Stores the coupon for a new order. Call this before the order is made. */
    storeCoupon(couponId: string, orders: Order[]) {
      const entry: Entry = { couponId, before: orders.map(keyOf) }
      setStorage(userKey(`${kind}OrderCoupons`), [entry, ...read()].slice(0, 10))
    },
    /** Returns the id of the order's coupon, or "" if it has none. The latest entry that was stored before the order belongs to it. */
    of: (order: Order) => read().find(({ before }) => !before.includes(keyOf(order)))?.couponId ?? '',
  }
}
