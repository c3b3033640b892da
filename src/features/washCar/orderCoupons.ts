/**
 * Stores on the phone which coupon was used for an order, because the server's order doesn't contain it. An unpaid order may be used
 * again only with the same coupon. Otherwise the user could lose two coupons.
 */
import { getStorage, setStorage } from '@/platform/storage'
import { userKey } from '@/store/userKey'

interface Made {
  /** The coupon's id, or "" if the order has no coupon. */
  couponId: string
  /** The orders that existed before the new one. They help to find the new order if the server's answer was lost. */
  before: string[]
}

interface Order { id?: string, orderNo: string }
const nameOf = ({ id, orderNo }: Order) => id ?? orderNo

export function orderCoupons(kind: 'wash' | 'package') {
  const read = () => getStorage<Made[]>(userKey(`${kind}OrderCoupons`)) || []
  return {
    /** Stores the coupon for a new order. Call this before the order is made. */
    note(couponId: string, orders: Order[]) {
      const made: Made = { couponId, before: orders.map(nameOf) }
      setStorage(userKey(`${kind}OrderCoupons`), [made, ...read()].slice(0, 10))
    },
    /** Returns the coupon's id. It returns "" if the order has no coupon or was made on another phone. */
    of: (order: Order) => read().find(({ before }) => !before.includes(nameOf(order)))?.couponId ?? '',
  }
}
