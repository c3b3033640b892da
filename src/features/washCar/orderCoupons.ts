/** The server's order doesn't contain the coupon, so the phone stores it. */
import { getStorage, setStorage } from '@/platform/storage'
import { userKey } from '@/store/userKey'

/** An entry is stored before the order is made, so it has no order number. */
interface Entry {
  /** The coupon's id, or "" if the order has no coupon. */
  couponId: string
  /** The orders that existed before the new one. */
  before: string[]
}

interface Order { id?: string, orderNo: string }
const keyOf = ({ id, orderNo }: Order) => id ?? orderNo

export function orderCoupons(kind: 'wash' | 'package') {
  const read = () => getStorage<Entry[]>(userKey(`${kind}OrderCoupons`)) || []
  return {
    /** Call this before the order is made. */
    storeCoupon(couponId: string, orders: Order[]) {
      const entry: Entry = { couponId, before: orders.map(keyOf) }
      setStorage(userKey(`${kind}OrderCoupons`), [entry, ...read()].slice(0, 10))
    },
    of: (order: Order) => read().find(({ before }) => !before.includes(keyOf(order)))?.couponId ?? '',
  }
}
