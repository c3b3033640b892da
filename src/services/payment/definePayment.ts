/**
 * A kind of payment is defined once: how its server is asked what became of the money, and where a success leads. That gives
 * both roads, taking the money and telling the end of what was left open.
 */
import { shallowReactive } from 'vue'
import type { PayWay } from '@/api/payWay'
import type { ApiResult } from '@/api/request'
import { toast } from '@/platform/dialogs'
import { formatAddress, reportOutdated, topPage } from '@/platform/pages'
import { isPaymentFailed } from './answers'
import { ask, follow } from './asking'
import { readPayment } from './createAnswer'
import { countTold, paymentsFor, type Payment } from './ledger'
import type { PaymentScene } from './paymentChannels'
import { homeAddress, type ResultActions, type SettledPayment } from './results'
import { isOpen } from './rules'
import { openSuccess, tellPaid, type Road } from './telling'
import type { PaymentOutcome, PaymentPopupRef, PaymentRequest } from './types'
import { fetchWalletBalance, unifiedPay } from './unifiedPay'

export { sayPaid } from './telling'

/** What pages wait to hear of. */
export const awaited = shallowReactive(new Set<{ page: number, payments: () => Payment[] }>())

interface Interest {
  /** Only one thing of this kind. */
  subject?: string
  /** Only what was begun on this very page, as for a form whose order has no number yet. */
  begunHere?: boolean
  /** The page shows what is paid for: it stays, and the success is only said. */
  stays?: boolean
}

type DefinedRequest = Omit<PaymentRequest, 'thing' | 'begunOn'> & Pick<Interest, 'subject'>

/** For what is ordered by paying for it; orders that exist before are defined by `defineOrderPayment`. */
export function definePayment(kind: string, road: Road) {
  const thingOf = (subject: string = '') => `${kind}:${subject && `${subject}:`}`
  const shownAddress = () => formatAddress(topPage()!)
  let latest = {}

  /**
   * Finds out what became of payments that were left open, for as long as the page shows, and tells how they ended. Answers
   * whether one has, as far as the first questions tell.
   */
  function recover({ subject, begunHere, stays }: Interest = {}) {
    const page = topPage()!
    const [address, run] = [shownAddress(), latest = {}]
    const own = () => paymentsFor(thingOf(subject)).filter(({ begunOn }) => !begunHere || begunOn === address)
    const isHere = () => latest === run && topPage() === page && page.shown
    const wish = { page: page.id, payments: own }
    awaited.add(wish)

    return new Promise<boolean>((resolve) => {
      let isTold = true
      async function question() {
        const ends = await ask(own(), road)
        if (!isHere()) return
        const paid = own().find(({ stage }) => stage === 'paid')
        if (paid) isTold = await tellPaid(paid, road, stays)
        const reason = ends.map(({ closed, reason }) => closed || reason).find(Boolean)
        if (reason) toast(reason)
        if (ends.length) reportOutdated()
        resolve(Boolean(paid) || ends.length > 0)
      }
      void follow(question, () => isTold && isHere() && own().length > 0).finally(() => {
        resolve(false)
        awaited.delete(wish)
      })
    })
  }

  return {
    recover,
    /** Whether the app has told that this is paid: what a page shows may be from before. */
    isTold: (subject: string) => countTold(thingOf(subject)) > 0,

    async pay(popup: PaymentPopupRef, { subject, ...request }: DefinedRequest): Promise<PaymentOutcome> {
      const thing = thingOf(subject ?? request.orderId)
      const outcome = await unifiedPay(popup, { secondaryAction: homeAddress, ...request, thing, begunOn: shownAddress() }, road)
      if (outcome.status === 'pending') void recover({ subject: subject ?? request.orderId, stays: request.stays })
      return outcome
    },

    /** Leads to where a success leads, when the page has learnt by itself that it is paid. */
    async showPaid(payment: SettledPayment, subject = payment.outTradeNo) {
      const [known] = paymentsFor(thingOf(subject)).filter(payment => isOpen(payment) || payment.stage === 'paid')
      if (known) await tellPaid({ ...known, ...payment, amount: known.amount, number: payment.outTradeNo }, road)
      else await openSuccess(road, payment)
    },
  }
}

interface OrderRoad<Order> extends Road {
  scene: PaymentScene
  /** The heading of the provider's page. */
  webviewTitle: string
  subtitle?: string
  fetchBalance?: PaymentRequest['fetchBalance']
  /** Asks the server to take the money from the balance, or to begin a payment online. */
  pay: (order: Order & { orderId: string }, way: PayWay, code?: string) => Promise<ApiResult>
  /** What is paid for, where pages ask by something else than the order: what they ask by comes first. */
  subjectOf?: (orderId: string, extra: Record<string, unknown>) => string
  /** The buttons of the result page. */
  resultActions: (orderId: string, extra: Record<string, unknown>) => ResultActions
}

export interface OrderPaymentOptions extends Pick<PaymentRequest, 'timeLeft' | 'chosenChannelCode' | 'paymentMethods' | 'stays'> {
  orderId: string
  /** Yuan. */
  amount: number | string
  extra?: Record<string, unknown>
  webviewTitle?: string
  /** False opens the page of a success over the one shown. */
  replaceCurrentPage?: boolean
}

/** The server takes the money from the balance before it answers, also when the answer doesn't say so, unless it says how to pay. */
export function markBalancePayRoute(answer: ApiResult): ApiResult {
  const { url, params } = readPayment(answer)
  if (isPaymentFailed(answer) || url || params) return answer
  const data = answer.data as { payRoute?: string } | null
  return { ...answer, data: { ...data, payRoute: data?.payRoute || 'BALANCE' } }
}

/** For orders that exist before they are paid. `Order` is what else `pay` needs of one. */
export function defineOrderPayment<Order extends object = object>(kind: string, definition: OrderRoad<Order>) {
  const {
    scene, subtitle, fetchBalance = fetchWalletBalance, pay, subjectOf = (orderId: string) => orderId, resultActions, ...road
  } = definition
  const payment = definePayment(kind, road)
  /** What hasn't been paid can be paid where the order shows. */
  function actionsOf(orderId: string, extra: Record<string, unknown>) {
    const actions = resultActions(orderId, extra)
    return { retryAction: actions.primaryAction, ...actions }
  }

  return {
    recover: payment.recover,
    isTold: payment.isTold,

    pay(popup: PaymentPopupRef, options: Order & OrderPaymentOptions) {
      const { orderId, stays, timeLeft, chosenChannelCode, paymentMethods, replaceCurrentPage } = options
      const amount = Number(options.amount) || 0
      const extra = { amount, ...options.extra }
      return payment.pay(popup, {
        scene,
        orderId,
        subject: subjectOf(orderId, extra),
        amount,
        title: '确认支付',
        ...(subtitle && { subtitle }),
        webviewTitle: options.webviewTitle ?? definition.webviewTitle,
        fetchBalance,
        payBalance: async ({ payChannel }) => markBalancePayRoute(await pay(options, { payChannel })),
        createOrder: ({ payChannelCode, code }) => pay(options, { channelCode: payChannelCode }, code),
        ...actionsOf(orderId, extra),
        extra,
        timeLeft, chosenChannelCode, paymentMethods, stays, replaceCurrentPage,
      })
    },

    showPaid({ orderId, amount, extra = {}, payChannel = 'BALANCE', paidAt }: Pick<OrderPaymentOptions, 'orderId' | 'extra'> & {
      amount?: number | string
      payChannel?: string
      paidAt?: string
    }) {
      const paid = { scene: 'order', outTradeNo: orderId, amount, payChannel, paidAt, extra, ...actionsOf(orderId, extra) } as const
      return payment.showPaid(paid, subjectOf(orderId, extra))
    },
  }
}
