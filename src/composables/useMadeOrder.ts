import { quietly, type ApiError } from '@/api/request'
import { toast } from '@/platform/dialogs'
import type { Page } from '@/platform/pages'
import { failureText, saysPaid } from '@/services/payment/answers'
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

/** An earlier order that the user hasn't paid. */
export interface UnpaidOrder {
  /** Whether the new order replaces it. Otherwise it stays until it is paid, cancelled or runs out. */
  isReplaced: boolean
  /** Whether the new order needs the hours, the coupon or anything else that the earlier order holds. */
  isInTheWay: () => Promise<boolean>
  cancel: () => Promise<unknown>
}

interface Replaced {
  unpaid?: UnpaidOrder[]
  /** Whether the app has already cancelled another order for the new one. */
  hasCancelled?: boolean
  cancelNew?: (id: string) => Promise<unknown>
}

/** Each key consists of the user and the entries of an order. The value is the order's number. */
const numbers = new Map<string, string | undefined>()

/** If the answer to a cancellation gets lost, the new order hasn't been sent, so nobody needs to search for it. */
function markAsNotSent(error: ApiError): never {
  if (error.code === 'REQUEST_FAIL') error.code = 'NOT_SENT'
  throw error
}

/**
 * Remembers the latest order, so that a second try to pay uses this order and creates no new one. The order is forgotten when this page
 * closes, or when `owner` closes if it is given. `create` must call `makeWay` before it sends the order.
 */
export function useMadeOrder<Wanted extends object, Order extends { id?: string }>(
  create: (wanted: Wanted, makeWay: () => Promise<unknown>) => Promise<string | undefined>,
  search: LostRecordSearch<Wanted, Order>, numberOf = ({ id }: Order) => id, owner?: Page,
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
    /**
     * Returns the order's number, or undefined after telling the user why there is none. The `unpaid` orders are cancelled only when the
     * new order exists, or earlier if they are in its way.
     */
    async create(entries: Wanted, { unpaid = [], hasCancelled, cancelNew }: Replaced = {}) {
      const key = keyOf(entries)
      const former = made
      const cancelled = new Set<UnpaidOrder>()
      async function makeWay() {
        for (const order of unpaid) {
          if (!await order.isInTheWay()) continue
          await order.cancel().catch(markAsNotSent)
          cancelled.add(order)
        }
      }
      async function send(sent: Wanted) {
        numbers.set(key, await create(sent, makeWay).catch((error: ApiError) => {
          if ((hasCancelled || cancelled.size) && error.text) error.text += '（之前未支付的订单已取消）'
          throw error
        }))
      }
      const result = await sendOnce(entries, send, { ...search, listFirst: true })
      // If the answer got lost, the result is the order's row in the list.
      const id = typeof result === 'object' ? numberOf(result) : result ? numbers.get(key) : undefined
      if (id) storage.keep(made = { id, wanted: deepClone(entries) })
      else if (result) toast('订单已提交，请在订单中查看')
      const replaced = result ? unpaid.filter(order => order.isReplaced && !cancelled.has(order)) : []
      // An order that can't be cancelled runs out by itself, unless the user has paid it on another phone.
      const ends = await Promise.allSettled(replaced.map(order => quietly(order.cancel)))
      const isPaid = ends.some(end => end.status === 'rejected' && saysPaid(failureText(end.reason, '')))
      if (!id || !isPaid) return id
      toast('订单已支付，状态稍后更新')
      if (former) storage.keep(made = former)
      await quietly(async () => cancelNew?.(id)).catch(() => {})
    },
    forget() {
      made = undefined
      storage.forget()
    },
  }
}
