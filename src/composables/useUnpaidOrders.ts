import { quietly } from '@/api/request'
import { now } from '@/platform/now'
import { push, queueModal, usePage } from '@/platform/pages'
import type { defineOrderPayment } from '@/services/payment/definePayment'
import { assumedTimeToPay, forgetOrder, listUnpaidOrders, rememberOrder } from '@/services/payment/unpaidOrders'
import { findSentRow, readUnanswered, storeUnanswered } from '@/services/unanswered'
import { useIsOnTop } from './useIsOnTop'

type AllPaymentCalls = ReturnType<ReturnType<typeof defineOrderPayment>>
export type OrderPayment = Omit<AllPaymentCalls, 'pay' | 'resumable' | 'prepareOrder'>

export interface Timed {
  /** The seconds that are left to pay. */
  payTimeOutCountDown?: number | string | null
}

/** Describes orders that the user may leave unpaid. */
export interface UnpaidOrderKind<Wanted extends object, Order extends { id?: string }> {
  name: string
  list: () => Promise<Order[]>
  /** "预约" or "订单". */
  noun: '预约' | '订单'
  load: (number: string) => Promise<Order | undefined>
  /** All numbers under which the phone may know the order. The first one is used for payments. */
  numbersOf: (order: Order) => string[]
  /** The subject of the order's payments. Only needed if orders with the same number exist that are of another kind. */
  subjectOf?: (number: string) => string
  /** The data that the order's payments need besides its number. */
  extra?: Record<string, unknown>
  /** The id of the venue, the service or the card. */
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
  kind: UnpaidOrderKind<Wanted, Order>, payment: OrderPayment, { thing, numberBeforeReload, isMadeHere, onLostFound }: {
    /** What the form sells, in the words of `thingOf`. */
    thing: () => string | undefined
    /** The order that the form had made before a reload. Only needed by `rememberFormerOrders`. */
    numberBeforeReload?: string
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

  /** Finds the latest order if the answer to it got lost. */
  async function findLost() {
    const lost = readUnanswered()[kind.name]
    const order = listUnpaidOrders(kind.name).find(({ numbers }) => !numbers.length)
    const found = lost && order && findSentRow(lost, await quietly(kind.list).catch(() => []))
    if (!found?.isSure) return
    storeUnanswered(kind.name)
    rememberOrder({ ...order!, numbers: kind.numbersOf(found.row) })
    onLostFound(found.row)
  }

  /** Releases up to December 2026 didn't remember the orders. Delete this function in March 2027. */
  async function rememberFormerOrders() {
    const known = listUnpaidOrders(kind.name).flatMap(({ numbers }) => numbers)
    const numbers = [numberBeforeReload ?? [], payment.listTriedNumbers(kind.subjectOf)].flat()
      .filter(number => !known.includes(number) && !isMadeHere([number]))
    for (const number of new Set(numbers)) {
      const order = await quietly(() => kind.load(number)).catch(() => undefined)
      if (order) remember(order, [number, ...kind.numbersOf(order)])
    }
  }

  async function findUnpaid() {
    await findLost()
    await rememberFormerOrders()
    const orders = listUnpaidOrders(kind.name).filter(order =>
      order.numbers.length && !isMadeHere(order.numbers) && (!order.thing || order.thing === thing()))
    const queried = await Promise.all(orders.map(async (order) => {
      const earlier = { ...order, subjectOf: kind.subjectOf }
      const isOver = order.payableUntil < now() && !payment.isBeingPaid(earlier)
      const state = isOver ? 'closed' : await payment.queryEarlierOrder(earlier, {
        orderId: order.numbers[0], amount: order.amount, extra: kind.extra,
      })
      if (state === 'closed') forgetOrder(kind.name, order.numbers)
      return { earlier, state }
    }))
    const isTold = queried.some(({ state }) => state === 'told')
    return { isTold, unpaid: queried.find(({ state }) => state === 'doubtful') ?? queried.find(({ state }) => state === 'unpaid') }
  }

  let hasAnswered = false
  /** Returns false if the user wants to pay the earlier order, has paid it, or hasn't answered. */
  async function ask(isRequested: boolean) {
    const { isTold, unpaid } = await findUnpaid()
    if (isTold || !unpaid) return !isTold
    const { earlier, state } = unpaid
    const isDoubtful = state === 'doubtful'
    const answer = await queueModal(modal => modal({
      text: `您还有一笔${isDoubtful ? '暂未查到支付结果' : '待支付'}的${kind.noun}：${earlier.text}`,
      confirmText: isDoubtful ? '去查看' : '去支付', cancelText: kind.noun === '预约' ? '另外预约' : '另外购买',
    }), isRequested ? undefined : page.path)
    if (!answer || answer.isDismissed) return false
    if (answer.confirm) {
      // This page stays open below, so that nothing is lost that the user has typed.
      if (isOnTop()) await push(kind.pageOf(earlier.numbers[0]))
      return false
    }
    payment.acceptAnother(earlier)
    return hasAnswered = true
  }

  let question: Promise<boolean> | undefined
  const askOnce = (isRequested: boolean) => question ??= ask(isRequested).finally(() => (question = undefined))
  let hasAsked = false
  return {
    remember,
    /** Call this function when the page shows, unless it has another message. */
    askAboutUnpaid() {
      if (!hasAsked) void askOnce(false)
      hasAsked = true
    },
    /** Call this function at the tap on "pay". Returns false if the user doesn't want a new order. */
    wantsNewOrder: async () => hasAnswered || askOnce(true),
  }
}
