import { onScopeDispose, shallowRef } from 'vue'
import { isUnanswered } from '@/api/request'
import { useIsOnTop } from '@/composables/useIsOnTop'
import { useVisitStorage } from '@/composables/useVisitStorage'
import { toast } from '@/platform/dialogs'
import { getStorage, removeStorage } from '@/platform/storage'
import { store } from '@/store'
import { isSameValue } from '@/utils/sameValue'
import type { useServicePayment } from './orderPayment'
import type { TimedOrders } from './timedOrders'

interface Numbered { id: string, userId?: string, payTimeOutCountDown?: number }
type Payment = ReturnType<typeof useServicePayment>

/** A kind of orders that a page makes before they are paid. */
export interface HeldOrders<Order extends Numbered, Wanted extends object> {
  name: string
  orders: TimedOrders<Order>
  /** What makes two orders the same. */
  choices: readonly (keyof Wanted & keyof Order)[]
  /** Those choices by which an order is found whose number never arrived. The phone keeps them. */
  marks: readonly (keyof Wanted & keyof Order)[]
  /** What is paid for. */
  nameOf: (wanted: Wanted) => string
  /** Those of this user. */
  listUnpaid: (userId: string | undefined) => Promise<Order[]>
  /** Answers the new order's number. */
  create: (wanted: Wanted) => Promise<string | undefined>
  giveUp: (order: Order) => Promise<unknown>
  isPaid: (order: Order) => boolean
  /** What is told of a paid one. */
  paidBy: (order: Order) => Parameters<Payment['showPaid']>[0]
}

interface Asked<Wanted> {
  /** Missing as long as the service hasn't answered: it may have made the order. */
  id?: string
  marks: Partial<Wanted>
  /** What has been sent: an order needn't repeat all of it. */
  sent?: Partial<Wanted>
}

/** Keeps the order that the page has made until it is paid, so that another try doesn't make a second one. */
export function useHeldOrder<Order extends Numbered, Wanted extends object>(
  { name, orders, choices, marks, nameOf, listUnpaid, create, isPaid, paidBy, ...kind }: HeldOrders<Order, Wanted>, payment: Payment,
) {
  const isOnTop = useIsOnTop()
  const storage = useVisitStorage<Asked<Wanted>>(`${name}:held`)
  let asked = storage.kept ?? keptBefore()
  /** It takes a coupon and a visit away from others, not from its own page. */
  const held = shallowRef<Order>()

  /** An earlier release had one place for all users and all visits. */
  function keptBefore() {
    const before = getStorage<Asked<Wanted> & { userId?: string }>(`${name}:held`)
    if (!before || before.userId !== store.userInfo.userId) return undefined
    removeStorage(`${name}:held`)
    storage.keep(before)
    return before
  }

  /** What the page has sent itself counts for more than the order, which may not repeat it. */
  const isFor = (order: Order, wanted: Partial<Wanted>, sent: Partial<Wanted> = {}) =>
    choices.every(field => isSameValue(field in sent ? sent[field] : order[field], wanted[field]))
  const isMarked = (order: Order, wanted: Partial<Wanted>) =>
    marks.every(mark => order[mark] === undefined || isSameValue(order[mark], wanted[mark]))
  const pick = (wanted: Wanted, fields: readonly (keyof Wanted)[]) =>
    Object.fromEntries(fields.map(field => [field, wanted[field]])) as Partial<Wanted>

  /** What is found may be given up: it must be the user's own, whatever the service answers. */
  async function find({ id, marks: wanted }: Asked<Wanted>) {
    const { userId } = store.userInfo
    const found = id ? [await orders.get(id)] : (await listUnpaid(userId)).filter(order => isMarked(order, wanted))
    return found.find(order => order && (order.userId ?? userId) === userId)
  }

  /** One that nobody will pay any more would keep what it takes from others, and could still be paid by mistake. */
  const giveUp = (order: Order) => orders.isPayable(order) ? kind.giveUp(order) : orders.expire(order.id)

  let left = false
  onScopeDispose(() => (left = true))
  function keep(next?: Asked<Wanted>, order?: Order) {
    asked = next
    held.value = order
    if (next && !left) storage.keep(next)
    else if (!next) storage.forget()
  }
  const release = () => keep()

  /** The order of an earlier visit that may have been paid just now: paid once more, it is still only one. */
  async function findEarlier(wanted: Wanted) {
    const earlier = await Promise.all(payment.openOrders(nameOf(wanted)).map(orders.get))
    return earlier.find(order => order && orders.isPayable(order) && isFor(order, wanted))
  }

  /** The order for what the page shows: the one kept, or a new one in its place. None when it turns out to be paid. */
  async function orderFor(wanted: Wanted) {
    const kept = asked && await find(asked)
    if (kept && isPaid(kept)) {
      const isOther = !isFor(kept, wanted, asked?.sent)
      release()
      return void payment.showPaid(paidBy(kept), isOther)
    }
    const next: Asked<Wanted> = { marks: pick(wanted, marks), sent: pick(wanted, choices) }
    const same = kept && orders.isPayable(kept) && isFor(kept, wanted, asked?.sent) ? kept : await findEarlier(wanted)
    if (same) {
      keep({ ...next, id: same.id }, same)
      return same
    }
    if (kept && orders.isUnpaid(kept)) await giveUp(kept)
    if (!await payment.mayOrder(nameOf(wanted))) return
    keep(next)
    const id = await create(wanted).catch((error) => {
      if (!isUnanswered(error)) release()
      throw error
    })
    if (!id) return release()
    keep({ ...next, id })
    const order = await orders.get(id)
    held.value = order
    if (!order || orders.isPayable(order)) return order
    release()
    toast('订单已超时，请重新下单')
  }

  /** Time may have run out, or the money come in, while nobody looked at the page. */
  async function check() {
    const before = asked
    const order = before && await find(before).catch(() => undefined)
    if (!order || asked !== before || !isOnTop()) return
    if (orders.isPayable(order)) return keep({ ...before, id: order.id }, order)
    release()
    if (isPaid(order)) return payment.showPaid(paidBy(order))
    if (!orders.isUnpaid(order)) return
    toast('订单已超时，请重新下单')
    await giveUp(order)
  }

  return { held, orderFor, check, release }
}
