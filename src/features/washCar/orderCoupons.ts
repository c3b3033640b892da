/** Stores on the phone which coupon was used for an order, because the server's order doesn't contain the coupon. */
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
    /** Returns the id of the order's coupon, or "" if it has none. The coupon is in the newest entry that was stored before the order. */
    of: (order: Order) => read().find(({ before }) => !before.includes(keyOf(order)))?.couponId ?? '',
  }
}
