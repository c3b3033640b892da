/**
 * A kind of payment is defined once: how its server is asked what became of the money, and where a success leads. That gives
 * pages a composable: who takes money by it also asks what was left open, each time the page is shown, and tells the end.
 */
import { onScopeDispose, shallowReactive, toValue, watch, type MaybeRefOrGetter } from 'vue'
import type { PayWay } from '@/api/payWay'
import { toast } from '@/platform/dialogs'
import { askInTurn, onPageShow, reportOutdated, topPage, usePage } from '@/platform/pages'
import { ask, follow } from './asking'
import type { CreateAnswer } from './createAnswer'
import { findEarlierTries } from './earlierTries'
import { useGoingOn } from './goingOn'
import { isOrderTold, paymentsFor, type Payment } from './ledger'
import type { PaymentScene } from './paymentChannels'
import { homeAddress, type ResultActions, type SettledPayment } from './results'
import { canGiveUp, isOpen } from './rules'
import { openSuccess, tellBeside, tellPaid, type Place, type Road } from './telling'
import type { PaymentOutcome, PaymentPopupRef, PaymentRequest } from './types'
import { fetchWalletBalance, unifiedPay } from './unifiedPay'

export { sayPaid } from './telling'

/** What pages wait to hear of. */
export const awaited = shallowReactive(new Set<{ page: number, payments: () => Payment[] }>())

/**
 * Which payments a page tells the end of: all of this kind, unless it says more. What was paid on an earlier visit is told beside
 * what the page is about, since it mustn't stand for the next purchase.
 */
export interface Interest extends Pick<Place, 'stays'> {
  /** What they are for, or how its name begins. */
  subject?: string
  /** The order that the page shows. */
  orderId?: string
  /** An order that was made from the page, for whatever was wanted then. */
  madeOrder?: string
  /** The page lists what is to be paid or was bought, or sells what can be bought only once: an earlier payment is what it is about. */
  tellsEarlier?: boolean
  /** Runs when the page is shown, and there was nothing to tell. */
  otherwise?: () => unknown
}

type DefinedRequest = Omit<PaymentRequest, 'thing' | 'visit' | 'left' | keyof Place> & Pick<Interest, 'subject'>

/**
 * A recharge, or a payment at a service point, is ordered by paying for it: such kinds are defined here, and orders that exist
 * before by `defineOrderPayment`. As long as a page doesn't know what it is about, it has no interest, and nothing is asked.
 */
export const definePayment = (kind: string, road: Road) => (interest: MaybeRefOrGetter<Interest | undefined> = {}) => {
  const page = usePage()
  const goesOn = useGoingOn(kind) // before the page looks for what was left open
  const thingOf = (subject = '') => `${kind}:${subject && `${subject}:`}`

  function own() {
    const wanted = toValue(interest)
    if (!wanted) return []
    const { subject, orderId, madeOrder } = wanted
    const meant = paymentsFor(thingOf(subject)).filter(({ number }) => subject || orderId === undefined || number === orderId)
    const made = madeOrder ? paymentsFor(thingOf()).filter(({ number }) => number === madeOrder) : []
    return [...new Set([...meant, ...made])]
  }
  function isOther({ number, visit }: Payment) {
    const { orderId, stays, tellsEarlier } = toValue(interest) ?? {}
    return orderId === undefined ? !stays && !tellsEarlier && visit !== page.visit : number !== orderId
  }
  const place = (paidOrder?: string): Place => ({
    stays: toValue(interest)?.stays, isOther: payment => !(paidOrder && payment.number === paidOrder) && isOther(payment),
  })

  const wish = { page: page.id, payments: own }
  awaited.add(wish)
  onScopeDispose(() => awaited.delete(wish))
  const leaving = new AbortController()
  onScopeDispose(() => leaving.abort())

  /** Whoever takes the money also tells how it ends. */
  let isPaying = false
  let latest = {}
  /** Goes on for as long as the page shows. Answers whether something had to be told, as far as the first questions tell. */
  function recover() {
    const run = latest = {}
    const isHere = () => latest === run && !isPaying && topPage() === page && page.shown
    return new Promise<boolean>((resolve) => {
      let isTold = true
      let isFirst = true
      async function question() {
        // What waited in a payment app when the app was closed is given up, as by whoever leaves the cashier.
        const lost = isFirst ? own().filter(payment => canGiveUp(payment) && payment.visit === page.visit) : []
        isFirst = false
        const ends = [...await ask(lost, road, { givesUp: true }), ...await ask(own(), road)]
        if (!isHere()) return
        const findPaid = () => own().find(({ stage }) => stage === 'paid')
        let paid = findPaid()
        // News of another payment waits until nothing is open here, such as a code that somebody shows.
        if (paid && (paid.doubled || isOther(paid))) {
          await askInTurn(async () => {}, page.path)
          paid = isHere() ? findPaid() : undefined
        }
        if (paid) isTold = await tellPaid(paid, road, place())
        const reason = ends.map(({ known, closed, reason }) => isOther(known) ? '' : closed || reason).find(Boolean)
        if (reason && !paid) toast(reason)
        if (ends.length) reportOutdated()
        resolve(Boolean(paid || reason))
      }
      void follow(question, () => isTold && isHere() && own().length > 0).finally(() => resolve(false))
    })
  }
  async function look() {
    if (page.shown && !isPaying && !await recover()) toValue(interest)?.otherwise?.()
  }
  onPageShow(look)
  watch(() => toValue(interest)?.subject, look)

  /**
   * For whoever looks for an earlier order first: begun before that, and answering what `mayOrder` does. What is told to be paid
   * meanwhile isn't ordered once more.
   */
  function askToOrder(subject: string) {
    const tries = findEarlierTries(thingOf(subject), road)
    return async () => {
      // The line above the page's buttons has said what is open.
      const hasHint = tries.payments.value.every(payment => own().includes(payment))
      const isFree = await tries.isFree('app', hasHint)
      if (tries.paid.value) await tellPaid(tries.paid.value, road, place())
      else if (tries.mustWait()) toast(tries.whyWait()!)
      return isFree
    }
  }

  return {
    /** Has what takes the money go on by itself where the app had to start anew for it. */
    goesOn,
    /** Whether the app has told that this order is paid: what a page shows of it may be from before. */
    isTold: (orderId: string) => isOrderTold(thingOf(), orderId),
    /** The orders for the same thing that may still be paid, from earlier tries. */
    openOrders: (subject: string) => paymentsFor(thingOf(subject)).filter(isOpen).flatMap(({ number }) => number ?? []),

    /** Asked before the service makes an order. Who may have paid already decides whether there is to be another one. */
    mayOrder: (subject: string) => askToOrder(subject)(),
    askToOrder,

    async pay(popup: PaymentPopupRef, { subject, ...request }: DefinedRequest): Promise<PaymentOutcome> {
      const thing = thingOf(subject ?? request.orderId)
      isPaying = true
      const outcome = await unifiedPay(popup, {
        secondaryAction: homeAddress, ...request, ...place(request.orderId), thing, visit: page.visit, left: leaving.signal,
      }, road).finally(() => (isPaying = false))
      if (outcome.status !== 'success') void recover()
      return outcome
    },

    /** Leads to where a success leads, when the page has learnt by itself that it is paid. By now it may be about something else. */
    async showPaid(payment: SettledPayment, isOther = false) {
      const { outTradeNo: number } = payment
      const known = paymentsFor(thingOf()).find(({ number: other, stage }) => other === number && stage !== 'calling')
      if (known) await tellPaid({ ...known, ...payment, amount: known.amount, number }, road, { isOther: () => isOther })
      else await (isOther ? tellBeside : openSuccess)(road, payment)
    },
  }
}

interface OrderRoad<Order> extends Road {
  scene: PaymentScene
  /** The heading of the provider's page. */
  webviewTitle: string
  subtitle?: string
  fetchBalance?: PaymentRequest['fetchBalance']
  /** Its payment may answer the order's record. */
  answersOrder?: boolean
  /** Asks the server to take the money from the balance, or to begin a payment online. */
  pay: (order: Order & { orderId: string }, way: PayWay, code?: string) => Promise<CreateAnswer>
  /** The buttons of the result page. */
  resultActions: (orderId: string, extra: Record<string, unknown>) => ResultActions
}

export interface OrderPaymentOptions extends Pick<PaymentRequest, 'timeLeft' | 'chosenChannelCode' | 'paymentMethods'> {
  orderId: string
  /** What is paid for, unless only this order can be for it: one that a try makes anew has its number from that try. */
  subject?: string
  /** Yuan. */
  amount: number | string
  extra?: Record<string, unknown>
  webviewTitle?: string
  /** False opens the page of a success over the one shown. */
  replaceCurrentPage?: boolean
}

/** For orders that exist before they are paid. `Order` is what else `pay` needs of one. */
export function defineOrderPayment<Order extends object = object>(kind: string, definition: OrderRoad<Order>) {
  const {
    scene, subtitle, fetchBalance = fetchWalletBalance, pay, resultActions, answersOrder: holdsOrder, ...road
  } = definition
  const usePayment = definePayment(kind, road)
  /** What hasn't been paid can be paid where the order shows. */
  function actionsOf(orderId: string, extra: Record<string, unknown>) {
    const actions = resultActions(orderId, extra)
    return { retryAction: actions.primaryAction, ...actions }
  }

  return (interest?: MaybeRefOrGetter<Interest | undefined>) => {
    const payment = usePayment(interest)
    return {
      ...payment,

      pay: payment.goesOn((popup, options: Order & OrderPaymentOptions) => {
        const { orderId, subject, timeLeft, chosenChannelCode, paymentMethods, replaceCurrentPage } = options
        const amount = Number(options.amount) || 0
        const extra = { amount, ...options.extra }
        return payment.pay(popup, {
          scene,
          orderId,
          subject,
          amount,
          title: '确认支付',
          ...(subtitle && { subtitle }),
          webviewTitle: options.webviewTitle ?? definition.webviewTitle,
          fetchBalance,
          payBalance: async ({ payChannel }) => ({ ...await pay(options, { payChannel }), holdsOrder }),
          createOrder: ({ payChannelCode, code }) => pay(options, { channelCode: payChannelCode }, code),
          ...actionsOf(orderId, extra),
          extra,
          timeLeft, chosenChannelCode, paymentMethods, replaceCurrentPage,
        })
      }),

      showPaid({ orderId, amount, extra = {}, payChannel = 'BALANCE', paidAt }: Pick<OrderPaymentOptions, 'orderId' | 'extra'> & {
        amount?: number | string
        payChannel?: string
        paidAt?: string
      }, isOther?: boolean) {
        const paid = { scene: 'order', outTradeNo: orderId, amount, payChannel, paidAt, extra, ...actionsOf(orderId, extra) } as const
        return payment.showPaid(paid, isOther)
      },
    }
  }
}
