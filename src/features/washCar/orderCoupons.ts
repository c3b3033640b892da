/**
 * Remembers on the phone with which coupon an order was made, since the order doesn't say it. If the user paid it with another coupon,
 * they would lose both.
 */
import { getStorage, setStorage } from '@/platform/storage'
import { ownKey } from '@/store/ownKey'

interface Made {
  /** The coupon's id, or "" for none. */
  couponId: string
  /** The orders from before. The new one is the order that isn't among them, since its number may be lost with the answer. */
  before: string[]
}

interface Order { id?: string, orderNo: string }
const nameOf = ({ id, orderNo }: Order) => id ?? orderNo

export function orderCoupons(kind: 'wash' | 'package') {
  const read = () => getStorage<Made[]>(ownKey(`${kind}OrderCoupons`)) || []
  return {
    /** Notes the coupon of an order that is about to be made. */
    note(couponId: string, orders: Order[]) {
      const made: Made = { couponId, before: orders.map(nameOf) }
      setStorage(ownKey(`${kind}OrderCoupons`), [made, ...read()].slice(0, 10))
    },
    /** The coupon's id, or "" for an order without one or from another phone. */
    of: (order: Order) => read().find(({ before }) => !before.includes(nameOf(order)))?.couponId ?? '',
  }
}
