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

export function orderCoupons(kind: 'wash' | 'package') {
  const read = () => getStorage<Made[]>(ownKey(`${kind}OrderCoupons`)) || []
  return {
    /** Before an order is made. */
    note(couponId: string, orders: { id: string }[]) {
      const made: Made = { couponId, before: orders.map(({ id }) => id) }
      setStorage(ownKey(`${kind}OrderCoupons`), [made, ...read()].slice(0, 10))
    },
    /** Empty for an order without a coupon, and for one that was made elsewhere. */
    of: ({ id }: { id: string }) => read().find(({ before }) => !before.includes(id))?.couponId ?? '',
  }
}
