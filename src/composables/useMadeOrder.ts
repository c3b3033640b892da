import { toast } from '@/platform/dialogs'
import type { Page } from '@/platform/pages'
import { sendOnce, type LostRecordSearch } from '@/services/sendOnce'
import { hashRecord } from '@/services/unanswered'
import { userKey } from '@/store/userKey'
import { deepClone } from '@/utils/shapes'
import { useVisitStorage } from './useVisitStorage'

interface Made<Wanted> {
  id: string
  /** The entries from which the order was made. Releases up to December 2026 didn't store them. Make this field required in March 2027. */
  wanted?: Wanted
}

/**
 * The numbers of the orders that were made since the app started, by the user and the order's entries. If the user leaves the page while an
 * order is being made, and then makes the same order again, the app finds the first one here.
 */
const numbers = new Map<string, string | undefined>()

/**
 * Makes orders, and remembers the latest one during this visit to the page. If the user then tries to pay again, the page can use that
 * order and needn't make a second one. If `owner` is given, a page below this one, the order is remembered until that page closes.
 */
export function useMadeOrder<Wanted extends object, Order extends { id?: string }>(
  create: (wanted: Wanted) => Promise<string | undefined>, search: LostRecordSearch<Wanted, Order>, numberOf = ({ id }: Order) => id,
  owner?: Page,
) {
  const storage = useVisitStorage<Made<Wanted>>(`${search.name}:held`, owner)
  let made = storage.kept
  const hashOf = (entries: Wanted) => hashRecord(entries, search.filledByApp)
  const keyOf = (entries: Wanted) => `${userKey(search.name)}:${hashOf(entries)}`

  return {
    /** Returns the order's number. If `entries` are given, the order must have been made with exactly these. */
    find: (entries?: Wanted) => !entries || (made?.wanted && hashOf(made.wanted) === hashOf(entries)) ? made?.id : undefined,
    /** Returns the entries of the order. */
    wanted: () => made?.wanted,
    /** Returns the number of the latest order with exactly these entries, even if it was made on an earlier visit. */
    findLatest: (entries: Wanted) => numbers.get(keyOf(entries)),
    /** Makes a new order and returns its number. If there is no number, the user has been told why. */
    async create(entries: Wanted) {
      const key = keyOf(entries)
      const result = await sendOnce(entries, async sent => void numbers.set(key, await create(sent)), { ...search, listFirst: true })
      // If the answer got lost, the result is the order's row in the list.
      const id = typeof result === 'object' ? numberOf(result) : result ? numbers.get(key) : undefined
      if (id) storage.keep(made = { id, wanted: deepClone(entries) })
      else if (result) toast('订单已提交，请在订单中查看')
      return id
    },
    forget() {
      made = undefined
      storage.forget()
    },
  }
}
