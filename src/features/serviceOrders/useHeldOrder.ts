import { onScopeDispose, shallowRef } from 'vue'
import { isUnanswered } from '@/api/request'
import { toast } from '@/platform/dialogs'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { store } from '@/store'
import type { TimedOrders } from './timedOrders'

interface Numbered { id: string, userId?: string, payTimeOutCountDown?: number }

/** A kind of orders that a page makes before they are paid. */
export interface HeldOrders<Order extends Numbered, Wanted extends object> {
  name: string
  orders: TimedOrders<Order>
  /** What makes two orders the same. */
  choices: readonly (keyof Wanted & keyof Order)[]
  /** Those choices by which an order is found whose number never arrived. The phone keeps them. */
  marks: readonly (keyof Wanted & keyof Order)[]
  /** Those of this user. */
  listUnpaid: (userId: string | undefined) => Promise<Order[]>
  /** Answers the new order's number. */
  create: (wanted: Wanted) => Promise<string | undefined>
  giveUp: (order: Order) => Promise<unknown>
  isPaid: (order: Order) => boolean
  showPaid: (order: Order) => unknown
}

/** What the phone keeps of the order until the page is left, for an app that starts anew on it. */
interface Asked<Wanted> {
  userId?: string
  /** Missing as long as the service hasn't answered: it may have made the order. */
  id?: string
  marks: Partial<Wanted>
}

/** Keeps the order that the page has made until it is paid, so that another try doesn't make a second one. */
export function useHeldOrder<Order extends Numbered, Wanted extends object>(kind: HeldOrders<Order, Wanted>) {
  const { name, orders, choices, marks, listUnpaid, create, isPaid, showPaid } = kind
  const key = `${name}:held`
  let asked = getStorage<Asked<Wanted>>(key) || undefined
  /** It takes a coupon and a visit away from others, not from its own page. */
  const held = shallowRef<Order>()

  const isFor = (order: Order, wanted: Partial<Wanted>, fields = choices) =>
    fields.every(field => String(order[field] ?? '').trim() === String(wanted[field] ?? '').trim())

  /** What is found may be given up: it must be the user's own, whatever the service answers. */
  async function find({ userId, id, marks: wanted }: Asked<Wanted>) {
    if (userId !== store.userInfo.userId) return undefined
    const isOwn = (order?: Order) => order && (order.userId ?? userId) === userId
    const found = id ? [await orders.get(id)] : (await listUnpaid(userId)).filter(order => isFor(order, wanted, marks))
    return found.find(isOwn)
  }

  /** One that nobody will pay any more would keep what it takes from others, and could still be paid by mistake. */
  const giveUp = (order: Order) => orders.isPayable(order) ? kind.giveUp(order) : orders.expire(order.id)

  function keep(next?: Asked<Wanted>, order?: Order) {
    asked = next
    held.value = order
    if (next && !left) setStorage(key, next)
    else removeStorage(key)
  }
  const release = () => keep()
  let left = false
  onScopeDispose(() => {
    left = true
    release()
  })

  /** The order that this page had made before the app started anew, if it is for this. One that was paid isn't made again. */
  async function restore(subject: Partial<Wanted>) {
    if (!asked) return
    const { marks: kept } = asked
    const isSubject = Object.entries(subject).every(([field, value]) => kept?.[field as keyof Wanted] === value)
    const order = isSubject ? await find(asked) : undefined
    if (!order || !(orders.isPayable(order) || isPaid(order))) return release()
    keep({ ...asked, id: order.id }, order)
    return order
  }

  /** The order for what the page shows: the one kept, or a new one in its place. None when it turns out to be paid. */
  async function orderFor(wanted: Wanted) {
    const kept = asked && await find(asked)
    if (kept && isPaid(kept)) return void showPaid(kept)
    if (kept && orders.isPayable(kept) && isFor(kept, wanted)) {
      keep({ ...asked!, id: kept.id }, kept)
      return kept
    }
    if (kept && orders.isUnpaid(kept)) await giveUp(kept)
    const { userId } = store.userInfo
    const next: Asked<Wanted> = { userId, marks: Object.fromEntries(marks.map(mark => [mark, wanted[mark]])) as Partial<Wanted> }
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

  /** Time may have run out, or the money come in, while the page was covered. */
  async function check() {
    const { id } = held.value ?? {}
    const order = id && await orders.get(id)
    if (held.value?.id !== id || !id || (order && orders.isPayable(order))) return
    release()
    if (order && isPaid(order)) return showPaid(order)
    if (!order || !orders.isUnpaid(order)) return
    toast('订单已超时，请重新下单')
    await giveUp(order)
  }

  return { held, restore, orderFor, check, release }
}
