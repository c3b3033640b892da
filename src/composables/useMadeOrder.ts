import { shallowRef } from 'vue'
import { quietly } from '@/api/failures'
import { toast } from '@/platform/dialogs'
import { findPage, type Page } from '@/platform/pages'
import type { LostRecordSearch } from '@/services/lostRecord'
import type { refusedOrders } from '@/services/payment/refusedOrders'
import { sendOnce } from '@/services/sendOnce'
import { hashRecord } from '@/services/unanswered'
import { userKey } from '@/store/userKey'
import { compareRecords } from '@/utils/sameValue'
import { deepClone } from '@/utils/shapes'
import { useVisitStorage } from './useVisitStorage'

interface Made<Wanted> {
  number: string
  /** Releases up to December 2026 didn't store these entries, so make this field required in March 2027. */
  wanted?: Wanted
  /** The coupon as the user has seen it in the form. */
  coupon?: { id: string }
}
/** Only releases up to 1 January 2027 have stored the number as `id`. In March 2027, delete this function, and use `storage.kept`. */
const readMade = <Wanted>(kept?: Made<Wanted> & { id?: string }) => kept && { ...kept, number: kept.number ?? kept.id }

interface OrderSearch<Wanted extends object, Order extends { id?: string }> extends LostRecordSearch<Wanted, Order> {
  /** Returns the number by which the order is paid. */
  numberOf: (order: Order) => string | undefined
}

/** Describes which orders the user can still pay. */
interface PayableOrders<Order> {
  isUnpaid: (order: Order) => boolean
  refused: ReturnType<typeof refusedOrders>
}

/** The numbers of the orders that were sent. Two pages may wait for the same one. Each key consists of the user and the order's entries. */
const numbers = new Map<string, string | undefined>()

/**
 * Sends a new order only once, and remembers it, so that the next try to pay uses this order. The order is forgotten when this page closes,
 * or when `owner` closes if it is given.
 */
export function useMadeOrder<Wanted extends object, Order extends { id?: string }>(
  search: OrderSearch<Wanted, Order>, owner?: Page,
) {
  const { numberOf } = search
  const page = findPage()
  const storage = useVisitStorage<Made<Wanted>>(`${search.name}:held`, owner)
  const order = shallowRef(readMade(storage.kept))
  const hashOf = (entries: Wanted) => hashRecord(entries, search.filledByApp)
  const isSame = (one: Wanted, other: Wanted) => hashOf(one) === hashOf(other)
  const keep = (number: string, entries: Wanted, coupon?: Made<Wanted>['coupon']) =>
    storage.keep(order.value = { number, wanted: deepClone(entries), coupon })

  /** Returns undefined if the order was made with different `entries`. */
  const findNumber = (entries?: Wanted) =>
    !entries || (order.value?.wanted && isSame(order.value.wanted, entries)) ? order.value?.number : undefined

  return {
    order, findNumber,
    /** Finds the order that the user has already made with these entries, on this page or on an earlier visit, and can still pay. */
    async findEarlier(
      entries: Wanted, { isUnpaid, refused }: PayableOrders<Order>,
    ): Promise<{ number: string, order?: Order } | undefined> {
      const { list, identifyBy, isEnded = () => false } = search
      const number = findNumber(entries)
      const answer = await quietly(() => list({ pageNum: 1, pageSize: 100 })).catch(() => [])
      const orders = Array.isArray(answer) ? answer : answer.rows
      const madeHere = orders.find(order => numberOf(order) === number)
      // The server's list may not contain a new order yet.
      if (number && !refused.has(number) && !(madeHere && isEnded(madeHere))) return { number, order: madeHere }
      const isPayable = (order: Order) => isUnpaid(order) && !refused.has(numberOf(order) ?? '')
      const found = orders.find(order => isPayable(order) && compareRecords(entries, order, identifyBy) === 'same')
      return found && { number: numberOf(found)!, order: found }
    },
    isSame,
    keep,
    /** Returns the order's number, or undefined after telling the user why there is none. */
    async create(entries: Wanted, send: (entries: Wanted) => Promise<string | undefined>, coupon?: Made<Wanted>['coupon']) {
      const key = `${userKey(search.name)}:${hashOf(entries)}`
      const result = await sendOnce(entries, async sent => void numbers.set(key, await send(sent)), { ...search, listFirst: true }, page)
      // If the answer got lost, the result is the order's row in the list.
      const number = typeof result === 'object' ? numberOf(result) : result ? numbers.get(key) : undefined
      if (number) keep(number, entries, coupon)
      else if (result) toast('订单已提交，请在订单中查看')
      return number
    },
    forget() {
      order.value = undefined
      storage.forget()
    },
  }
}
