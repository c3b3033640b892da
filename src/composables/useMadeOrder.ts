import { computed, shallowRef } from 'vue'
import { toast } from '@/platform/dialogs'
import type { Page } from '@/platform/pages'
import { sendOnce, type LostRecordSearch } from '@/services/sendOnce'
import { findSentRow, hashRecord, readUnanswered, storeUnanswered } from '@/services/unanswered'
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
 * Sends a new order only once, and remembers it, so that the next try to pay uses this order. The order is forgotten when this page closes,
 * or when `owner` closes if it is given.
 */
export function useMadeOrder<Wanted extends object, Order extends { id?: string }>(
  search: LostRecordSearch<Wanted, Order>, numberOf = ({ id }: Order) => id, owner?: Page,
) {
  const storage = useVisitStorage<Made<Wanted>>(`${search.name}:held`, owner)
  const made = shallowRef(storage.kept)
  const hashOf = (entries: Wanted) => hashRecord(entries, search.filledByApp)
  const keyOf = (entries: Wanted) => `${userKey(search.name)}:${hashOf(entries)}`
  const keep = (id: string, entries: Wanted) => storage.keep(made.value = { id, wanted: deepClone(entries) })

  return {
    /** Returns undefined if the order was made with different `entries`. */
    findNumber: (entries?: Wanted) =>
      !entries || (made.value?.wanted && hashOf(made.value.wanted) === hashOf(entries)) ? made.value?.id : undefined,
    /** The entries of the order. */
    wanted: computed(() => made.value?.wanted),
    /** Returns the number of the latest order with these entries, which another page may have made. */
    findLatestNumber: (entries: Wanted) => numbers.get(keyOf(entries)),
    /** Returns the order whose answer got lost. `isLeftToCreate` is true if `create` finds out whether the user wants this order. */
    findLost(entries: Wanted, rows: Order[]) {
      const lost = readUnanswered()[search.name]
      const found = lost && findSentRow(lost, rows)
      return found && { order: found.row, isLeftToCreate: !found.isSure || lost.whole === hashOf(entries) }
    },
    forgetLost: () => storeUnanswered(search.name),
    keep,
    /** Returns the order's number, or undefined after telling the user why there is none. */
    async create(entries: Wanted, send: (entries: Wanted) => Promise<string | undefined>) {
      const key = keyOf(entries)
      const result = await sendOnce(entries, async sent => void numbers.set(key, await send(sent)), { ...search, listFirst: true })
      // If the answer got lost, the result is the order's row in the list.
      const id = typeof result === 'object' ? numberOf(result) : result ? numbers.get(key) : undefined
      if (id) keep(id, entries)
      else if (result) toast('订单已提交，请在订单中查看')
      return id
    },
    forget() {
      made.value = undefined
      storage.forget()
    },
  }
}
