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
 * The numbers of new orders, by their entries. If the user leaves the page while an order is being made, and then makes the same order
 * again, the app finds the first one here.
 */
const numbers = new Map<string, string | undefined>()

/**
 * Remembers the unpaid order that the user has made on this visit to a page. The app compares all entries, so that it never takes another
 * order for this one. If the order belongs to a page below this one, that page is the `owner`.
 */
export function useMadeOrder<Wanted extends object, Order extends { id?: string }>(
  create: (wanted: Wanted) => Promise<string | undefined>, search: LostRecordSearch<Wanted, Order>, numberOf = ({ id }: Order) => id,
  owner?: Page,
) {
  const storage = useVisitStorage<Made<Wanted>>(`${search.name}:held`, owner)
  let made = storage.kept
  const mark = (wanted: Wanted) => hashRecord(wanted, search.filledByApp)
  const keyOf = (wanted: Wanted) => `${userKey(search.name)}:${mark(wanted)}`

  return {
    /** Returns the order's number. If `wanted` is given, the order must have been made with these entries. */
    find: (wanted?: Wanted) => !wanted || (made?.wanted && mark(made.wanted) === mark(wanted)) ? made?.id : undefined,
    wanted: () => made?.wanted,
    /**
     * Returns the number of the latest order with exactly these entries, also from an earlier visit. The user may have left the page before
     * the server answered.
     */
    findLatest: (wanted: Wanted) => numbers.get(keyOf(wanted)),
    /** Makes a new order and returns its number. If there is no number, the user has been told why. */
    async create(wanted: Wanted) {
      const key = keyOf(wanted)
      const sent = await sendOnce(wanted, async entries => void numbers.set(key, await create(entries)), { ...search, listFirst: true })
      const id = typeof sent === 'object' ? numberOf(sent) : sent ? numbers.get(key) : undefined
      if (id) storage.keep(made = { id, wanted: deepClone(wanted) })
      else if (sent) toast('订单已提交，请在订单中查看')
      return id
    },
    forget() {
      made = undefined
      storage.forget()
    },
  }
}
