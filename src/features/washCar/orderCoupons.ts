/**
 * The orders of washes and packages don't say which coupon they were made with. Paid with another one, an order would cost
 * both, so the phone remembers.
 */
import { getStorage, setStorage } from '@/platform/storage'
import { ownKey } from '@/store/ownKey'

interface Made {
  /** Empty without one. */
  couponId: string
  /** The orders that there were before: the number of the new one may be lost with its answer. */
  before: string[]
}

interface Order { id?: string, orderNo: string }
const nameOf = ({ id, orderNo }: Order) => id ?? orderNo

export function orderCoupons(kind: 'wash' | 'package') {
  const read = () => getStorage<Made[]>(ownKey(`${kind}OrderCoupons`)) || []
  return {
    /** Before an order is made. */
    note(couponId: string, orders: Order[]) {
      const made: Made = { couponId, before: orders.map(nameOf) }
      setStorage(ownKey(`${kind}OrderCoupons`), [made, ...read()].slice(0, 10))
    },
    /** Empty for an order without a coupon, and for one that was made elsewhere. */
    of: (order: Order) => read().find(({ before }) => !before.includes(nameOf(order)))?.couponId ?? '',
  }
}
