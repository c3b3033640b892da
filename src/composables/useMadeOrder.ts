import { toast } from '@/platform/dialogs'
import type { Page } from '@/platform/pages'
import { sendOnce, type LostRecordSearch } from '@/services/sendOnce'
import { hashRecord } from '@/services/unanswered'
import { userKey } from '@/store/userKey'
import { deepClone } from '@/utils/shapes'
import { useVisitStorage } from './useVisitStorage'

interface Made<Wanted> {
  id: string
  /** Optional until March 2027, because releases up to December 2026 didn't store these entries. */
  wanted?: Wanted
}

/** Each key consists of the user and the entries of an order. The value is the order's number. */
const numbers = new Map<string, string | undefined>()

/**
 * Remembers the latest order, so that a second try to pay uses this order and creates no new one. The order is forgotten when this page
 * closes, or when `owner` closes if it is given.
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
    /** Returns undefined if the order was made with different `entries`. */
    find: (entries?: Wanted) => !entries || (made?.wanted && hashOf(made.wanted) === hashOf(entries)) ? made?.id : undefined,
    wanted: () => made?.wanted,
    findLatest: (entries: Wanted) => numbers.get(keyOf(entries)),
    /** Returns the order's number, or undefined after telling the user why there is none. */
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
