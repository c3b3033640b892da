import { quietly } from '@/api/failures'
import { now } from '@/platform/now'
import { back, onPageShow, push, queueModal, usePage, type Page } from '@/platform/pages'
import type { defineOrderPayment } from '@/services/payment/definePayment'
import { assumedTimeToPay, forgetOrder, listRememberedOrders, rememberOrder } from '@/services/payment/unpaidOrders'
import { isSending } from '@/services/sendOnce'
import { findSentRow, readUnanswered, storeUnanswered } from '@/services/unanswered'
import { useIsOnTop } from './useIsOnTop'
import { useVisitStorage } from './useVisitStorage'

type AllPaymentCalls = ReturnType<ReturnType<typeof defineOrderPayment>>
export type OrderPayment = Omit<AllPaymentCalls, 'pay' | 'resumable' | 'prepareOrder'>

export interface Timed {
  /** The seconds that are left to pay. */
  payTimeOutCountDown?: number | string | null
}

/** Describes orders that the user may leave unpaid. */
export interface UnpaidOrderKind<Wanted extends object, Order extends { id?: string }> {
  name: string
  /** The user's own orders, the newest first. */
  list: () => Promise<Order[]>
  noun: '预约' | '订单'
  load: (number: string) => Promise<Order | undefined>
  /** All numbers under which the phone may know the order. The first one is used for payments. */
  numbersOf: (order: Order) => string[]
  /** The subject of the order's payments. Only needed if orders with the same number exist that are of another kind. */
  subjectOf?: (number: string) => string
  /** The data that the order's payments need besides its number. */
  extra?: Record<string, unknown>
  /** The id of the venue, the service or the card, or else its name. */
  thingOf: (order: Partial<Wanted> | Order) => string | undefined
  /** Names the order to the user. */
  describe: (order: Partial<Wanted> | Order) => string
  /** In yuan. */
  amountOf: (order: Wanted | Order) => number
  /** The address of the page on which the order can be paid. */
  pageOf: (number: string) => string
}

/** Asks about an order for the same thing that the user has left unpaid. */
export function useUnpaidOrders<Wanted extends object, Order extends { id?: string } & Timed>(
  kind: UnpaidOrderKind<Wanted, Order>, payment: OrderPayment, { things, owner, isMadeHere, onLostFound }: {
    /** What the form sells, in each form that `thingOf` may return. */
    things: () => (string | undefined)[]
    /** The user isn't asked again until this page closes. By default, this is the form. */
    owner?: Page
    isMadeHere: (numbers: string[]) => boolean
    /** Runs when the server's list shows the latest order, whose answer got lost. */
    onLostFound: (order: Order) => void
  },
) {
  const page = usePage()
  const isOnTop = useIsOnTop()

  /** Call this function before the order is sent, and again when the server has answered. */
  const remember = (order: (Wanted | Order) & Timed, numbers: string[] = []) => rememberOrder({
    kind: kind.name, thing: kind.thingOf(order), numbers, text: kind.describe(order), amount: kind.amountOf(order),
    payableUntil: now() + (Number(order.payTimeOutCountDown) * 1000 || assumedTimeToPay),
  })

  /** The numbers of the orders besides which the user wants another one. */
  const { kept: declined = [], keep: keepDeclined } = useVisitStorage<string[]>(`${kind.name}:declined`, owner)
  const acceptDeclined = () => payment.acceptAnother({ numbers: declined, subjectOf: kind.subjectOf })
  acceptDeclined()
  function decline(numbers: string[]) {
    declined.push(...numbers)
    keepDeclined(declined)
    acceptDeclined()
  }

  /** Finds the latest order if the answer to it got lost. */
  async function findLost() {
    const lost = isSending(kind.name) ? undefined : readUnanswered()[kind.name]
    const order = listRememberedOrders(kind.name).find(({ numbers }) => !numbers.length)
    const found = lost && order && findSentRow(lost, await quietly(kind.list).catch(() => []))
    if (!found?.isSure) return
    storeUnanswered(kind.name)
    forgetOrder(kind.name)
    rememberOrder({ ...order!, text: kind.describe(found.row), numbers: kind.numbersOf(found.row) })
    onLostFound(found.row)
  }

  /** Finds the orders that the user has tried to pay on this phone, but has made elsewhere, or with a release up to December 2026. */
  async function rememberTriedOrders() {
    const known = listRememberedOrders(kind.name).flatMap(({ numbers }) => numbers)
    const numbers = payment.listTriedNumbers(kind.subjectOf).filter(number => !known.includes(number) && !isMadeHere([number]))
    for (const number of new Set(numbers)) {
      const order = await quietly(() => kind.load(number)).catch(() => undefined)
      if (order) remember(order, [number, ...kind.numbersOf(order)])
    }
  }

  async function findUnpaid(isRequested: boolean) {
    await findLost()
    await rememberTriedOrders()
    const orders = listRememberedOrders(kind.name)
      .filter(({ numbers, thing }) => numbers.length && !isMadeHere(numbers) && !declined.includes(numbers[0]) && things().includes(thing))
      .map(order => ({ ...order, subjectOf: kind.subjectOf }))
      // The page itself reports the payments that were begun on this visit to it, also after a reload.
      .filter(order => isRequested || !payment.isBeingPaid(order) || payment.isBeingPaidElsewhere(order))
    const queried = await Promise.all(orders.map(async (earlier) => {
      const { numbers, payableUntil, amount } = earlier
      const isOver = () => payableUntil < now() && !payment.isBeingPaid(earlier)
      const found = isOver() ? 'closed' : await payment.queryEarlierOrder(earlier, { number: numbers[0], amount, extra: kind.extra })
      // The query may have ended the user's tries to pay.
      const state = found === 'unpaid' && isOver() ? 'closed' : found
      if (state === 'closed') forgetOrder(kind.name, numbers)
      return { earlier, state }
    }))
    return {
      numbers: orders.flatMap(({ numbers }) => numbers),
      isTold: queried.some(({ state }) => state === 'told'),
      unpaid: queried.find(({ state }) => state === 'doubtful') ?? queried.find(({ state }) => state === 'unpaid'),
    }
  }

  /** The numbers of the order that the user has gone to from here. If they come back after paying it, this form is no longer needed. */
  let openedOrder: string[] = []
  onPageShow(() => {
    if (openedOrder.splice(0).some(number => payment.isPaymentTold(number, kind.subjectOf?.(number)))) void back()
  })

  /** Returns false if the user wants to pay the earlier order, has paid it, or hasn't answered. */
  async function ask(isRequested: boolean) {
    const { numbers, isTold, unpaid } = await findUnpaid(isRequested)
    if (isTold || !unpaid) return !isTold
    if (isRequested && !isOnTop()) return false
    const { earlier, state } = unpaid
    const isDoubtful = state === 'doubtful'
    const isBooking = kind.noun === '预约'
    const answer = await queueModal(modal => modal({
      text: `您还有一${isBooking ? '个' : '笔'}${isDoubtful ? '暂未查到支付结果' : '待支付'}的${kind.noun}：${earlier.text}`,
      confirmText: isDoubtful ? '去查看' : '去支付', cancelText: isBooking ? '再约一个' : '再买一份',
    }), isRequested ? undefined : page)
    if (!answer || answer.isDismissed || !isOnTop()) return false
    if (answer.confirm) {
      openedOrder = earlier.numbers
      // This page stays open below, so that nothing is lost that the user has typed.
      await push(kind.pageOf(earlier.numbers[0]))
      return false
    }
    decline(numbers)
    return true
  }

  let hasAsked = false
  /** The question that the app asks by itself, while it is looked up or open. */
  let firstQuestion: ReturnType<typeof ask> | undefined
  return {
    remember,
    /** Call this function when the page shows, unless it has another message. */
    askAboutUnpaid() {
      if (!hasAsked) firstQuestion = ask(false).finally(() => (firstQuestion = undefined))
      hasAsked = true
    },
    /** Call this function at the tap on "pay". Returns false if the user doesn't want a new order. */
    async wantsNewOrder() {
      // If the page hasn't asked by itself yet, it no longer needs to.
      hasAsked = true
      return await firstQuestion !== false && ask(true)
    },
  }
}
