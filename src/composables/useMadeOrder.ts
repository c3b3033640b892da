import { toast } from '@/platform/dialogs'
import type { Page } from '@/platform/pages'
import { sendOnce, type Arrival } from '@/services/sendOnce'
import { markWhole } from '@/services/unanswered'
import { ownKey } from '@/store/ownKey'
import { deepClone } from '@/utils/shapes'
import { useVisitStorage } from './useVisitStorage'

interface Made<Wanted> {
  id: string
  /** The entries with which it was made. Releases up to December 2026 didn't store them. Make this required in March 2027. */
  wanted?: Wanted
}

/** The numbers of new orders. A user may leave the page while an order is being made, and make the same one again. */
const numbers = new Map<string, string | undefined>()

/**
 * The unpaid order that the user has made on this visit to a page. It is known by its number and by all its entries, so that no other
 * order is taken for it. It may belong to a page below, its `owner`.
 */
export function useMadeOrder<Wanted extends object, Order extends { id?: string }>(
  create: (wanted: Wanted) => Promise<string | undefined>, arrival: Arrival<Wanted, Order>, numberOf = ({ id }: Order) => id,
  owner?: Page,
) {
  const storage = useVisitStorage<Made<Wanted>>(`${arrival.name}:held`, owner)
  let made = storage.kept
  const mark = (wanted: Wanted) => markWhole(wanted, arrival.byApp)
  const keyOf = (wanted: Wanted) => `${ownKey(arrival.name)}:${mark(wanted)}`

  return {
    /** The order's number; with `wanted` only if the order was made with these entries. */
    find: (wanted?: Wanted) => !wanted || (made?.wanted && mark(made.wanted) === mark(wanted)) ? made?.id : undefined,
    wanted: () => made?.wanted,
    /** The number of the latest order with exactly these entries, from any visit: the user may have left before it was answered. */
    findLeft: (wanted: Wanted) => numbers.get(keyOf(wanted)),
    /** Makes a new order and returns its number. Without a number the user has been told why. */
    async make(wanted: Wanted) {
      const key = keyOf(wanted)
      const stands = await sendOnce(wanted, async sent => void numbers.set(key, await create(sent)), { ...arrival, listFirst: true })
      const id = typeof stands === 'object' ? numberOf(stands) : stands ? numbers.get(key) : undefined
      if (id) storage.keep(made = { id, wanted: deepClone(wanted) })
      else if (stands) toast('订单已提交，请在订单中查看')
      return id
    },
    release() {
      made = undefined
      storage.forget()
    },
  }
}
