/**
 * Start here. A feature defines its kinds of payment with `defineOrderPayment` or `definePayment`, and pages call the result. After a tap:
 * 1. `unifiedPay.ts` lets the user choose how to pay, usually in the `cashier.ts`.
 * 2. `till.ts` takes the money. `earlierTries.ts` settles the earlier tries before that, `createAnswer.ts` reads the server's answer, and
 *    `wayToPay.ts` opens the payment app.
 * 3. `queryPayments.ts` asks for the result, and `announcePayment.ts` tells the user.
 *
 * `ledger.ts` stores each try on the phone. `rules.ts` decides what the app knows about it, and whether the user may pay again.
 * `unpaidOrders.ts` remembers the orders that a form has made before the payment, `earlierOrders.ts` finds out what has become of them,
 * and `endOrder.ts` cancels them.
 *
 * The words: an order has a `number`, whatever its server calls it. A page names a `subject`, such as a package. The phone stores it
 * together with the kind of payment, as the `thing`. A success is `told` once the user has read of it. `rules.ts` explains the other words
 * that the phone stores, such as `accepted` and `doubled`.
 *
 * What the phone stores of orders and payments, for each user:
 *
 * | name             | what for                                             | until                        | in                   |
 * |------------------|------------------------------------------------------|------------------------------|----------------------|
 * | payments         | nobody pays twice, and each result is reported       | the user has read the result | ledger.ts            |
 * | paymentTold      | a success isn't reported again by a reload or a tab  | 5 seconds later              | ledger.ts            |
 * | tappedPayment    | a payment goes on after the mini-program's reload    | the payment has ended        | useResumedPayment.ts |
 * | lostOrders       | an order whose number got lost frees its coupon      | it is cancelled, or 7 days   | lostOrders.ts        |
 * | unpaidOrders     | forms ask about orders that the user has left unpaid | paid, cancelled, or 3 days   | unpaidOrders.ts      |
 * | refused:KIND     | an order that is closed doesn't block the next one   | 20 others have followed      | refusedOrders.ts     |
 * | NAME:held        | the next tap on "pay" uses or replaces this order    | the page closes              | useMadeOrder.ts      |
 * | NAME:declined    | the form doesn't ask about these orders again        | the page closes              | useUnpaidOrders.ts   |
 * | unanswered       | a record that got no answer isn't sent twice         | it has arrived, or a day     | unanswered.ts        |
 * | sentLooks        | an equal earlier record isn't taken for a lost one   | a day                        | unanswered.ts        |
 * | childcareOrders  | an enrolment's payment has a number of its own       | 10 others have followed      | childcarePayment.ts  |
 * | unpaidEnrollment | the form forgets a child once the enrolment is paid  | it is paid                   | useEnrollment.ts     |
 * | package-order    | as NAME:held, for packages of car washes             | the page closes              | PackagePurchase.vue  |
 * | …OrderCoupons    | orders for car washes don't show their coupon        | 10 others have followed      | orderCoupons.ts      |
 * | spentWashCoupons | a used coupon is reported until the server knows it  | the server knows it          | washPayment.ts       |
 */
import { onScopeDispose, toValue, watch, type MaybeRefOrGetter } from 'vue'
import type { PayWay } from '@/api/payWay'
import { toast } from '@/platform/dialogs'
import { couldReadFooterNotes, queueModal, onPageShow, refreshTopPage, topPage, useFooterNote, usePage } from '@/platform/pages'
import { queryPayments, repeatQuery } from './queryPayments'
import { useEarlierOrders, type EarlierOrder } from './earlierOrders'
import type { CreateAnswer } from './createAnswer'
import { describeOpenPayment, findEarlierTries } from './earlierTries'
import { useResumedPayment } from './useResumedPayment'
import { isPaymentTold, isRecent, paymentsFor, recordEvidence, type Payment } from './ledger'
import { trackLostOrders } from './lostOrders'
import type { PaymentScene } from './paymentChannels'
import { homeAddress, type ResultActions, type PaymentOrder } from './results'
import { canCancel, findDoubtfulTries } from './rules'
import { announcePayment, type PaymentDefinition, type SuccessDisplay } from './announcePayment'
import type { PaymentOutcome, PaymentPopupRef, PaymentRequest } from './types'
import { fetchWalletBalance, unifiedPay } from './unifiedPay'

export { showBalanceToast, showPaidToast } from './announcePayment'

export interface PaymentPageOptions extends Pick<SuccessDisplay, 'staysOpen'> {
  /** What the user pays for. */
  subject?: string
  /** The number of the order that the page shows. */
  number?: string
  /** The number of an order made on this page, whose payment is reported even after the user has changed the form. */
  madeNumber?: string
  reportsEarlier?: boolean
  onNothingToReport?: () => unknown
}

type DefinedRequest =
  Omit<PaymentRequest, 'thing' | 'visit' | 'left' | 'hasHint' | keyof SuccessDisplay> & Pick<PaymentPageOptions, 'subject'>

/**
 * Defines a kind of payment whose order is created by the payment itself. For existing orders, use `defineOrderPayment`.
 * While `pageOptions` is undefined, no payment is queried.
 */
export const definePayment = (kind: string, definition: PaymentDefinition) => (
  pageOptions: MaybeRefOrGetter<PaymentPageOptions | undefined> = {},
) => {
  const page = usePage()
  const resumable = useResumedPayment(kind) // must run before the page queries its open payments
  const thingOf = (subject = '') => `${kind}:${subject && `${subject}:`}`

  function listPagePayments() {
    const options = toValue(pageOptions)
    if (!options) return []
    const { subject, number, madeNumber } = options
    const matching = paymentsFor(thingOf(subject)).filter(payment => subject || number === undefined || payment.number === number)
    const madeHere = madeNumber ? paymentsFor(thingOf()).filter(({ number }) => number === madeNumber) : []
    return [...new Set([...matching, ...madeHere])]
  }
  function isOther(payment: Payment) {
    const { number, staysOpen, reportsEarlier } = toValue(pageOptions) ?? {}
    return number === undefined ? !staysOpen && !reportsEarlier && payment.visit !== page.visit : payment.number !== number
  }
  const displayFor = (paidOrder?: string): SuccessDisplay => ({
    staysOpen: toValue(pageOptions)?.staysOpen, isOther: payment => !(paidOrder && payment.number === paidOrder) && isOther(payment),
  })

  useFooterNote(() => {
    const { number: shownNumber, madeNumber: number = shownNumber } = toValue(pageOptions) ?? {}
    return describeOpenPayment(listPagePayments(), { way: 'app', number })
  })
  /** Call this function at the tap on "pay". The returned function tells whether the page's note named all these payments then. */
  function rememberNote() {
    const mentioned = couldReadFooterNotes() ? listPagePayments().map(({ id }) => id) : []
    return (payments: Payment[]) => payments.every(({ id }) => mentioned.includes(id))
  }
  const leaving = new AbortController()
  onScopeDispose(() => leaving.abort())

  /** While this is true, a function such as `pay` reports the results itself, so `reportOpenPayments` stays silent. */
  let isBusy = false
  let latest = {}
  function reportOpenPayments() {
    const run = latest = {}
    const isHere = () => latest === run && !isBusy && topPage() === page && page.shown
    return new Promise<boolean>((resolve) => {
      let isAnnounced = true
      let isFirst = true
      async function queryAndReport() {
        const interrupted = isFirst ? listPagePayments().filter(payment => canCancel(payment) && payment.visit === page.visit) : []
        isFirst = false
        const cancelled = await queryPayments(interrupted, definition, { cancelsOpen: true })
        const ends = [...cancelled, ...await queryPayments(listPagePayments(), definition)]
        if (!isHere()) return
        const findPaid = () => listPagePayments().find(({ stage }) => stage === 'paid')
        let paid = findPaid()
        // The message waits until all popups are closed, because a popup may show a code that a merchant scans.
        if (paid && (paid.doubled || isOther(paid))) {
          await queueModal(async () => {}, page.path)
          paid = isHere() ? findPaid() : undefined
        }
        const { staysOpen, reportsEarlier } = toValue(pageOptions) ?? {}
        if (paid) isAnnounced = await announcePayment(paid, definition, { ...displayFor(), showsState: staysOpen || reportsEarlier })
        const news = ends.filter(({ payment }) => isRecent(payment) && !isOther(payment))
        const reason = news.map(({ closedReason, reason }) => closedReason || reason).find(Boolean)
        if (reason && !paid) toast(reason)
        if (ends.length) refreshTopPage()
        resolve(Boolean(paid || reason))
      }
      void repeatQuery(queryAndReport, () => isAnnounced && isHere() && listPagePayments().length > 0).finally(() => resolve(false))
    })
  }
  async function onShown() {
    if (!page.shown || isBusy) return
    void trackLostOrders(thingOf(toValue(pageOptions)?.subject), {}, definition).cancelLostOrders()
    if (!await reportOpenPayments()) toValue(pageOptions)?.onNothingToReport?.()
  }
  onPageShow(onShown)
  watch(() => toValue(pageOptions)?.subject, onShown)

  function withoutReports<Result>(act: () => Promise<Result>) {
    isBusy = true
    return act().finally(() => (isBusy = false))
  }

  /** These payments may have succeeded, but the user wants to pay for one more order. They count as `accepted` once that order exists. */
  let acceptedForNext: string[] = []
  function prepareOrder(subject: string, wereMentioned?: ReturnType<typeof rememberNote>) {
    const tries = findEarlierTries(thingOf(subject), definition)
    return async (wantedNumber?: string) => {
      /** The cashier tells of these tries, or waits for their result. */
      const isLeftToCashier = ({ number, stage, visit }: Payment) => number === wantedNumber && (stage !== 'opened' || visit === page.visit)
      if (wantedNumber && findDoubtfulTries(tries.payments.value, { way: 'app', number: wantedNumber }).every(isLeftToCashier)) return true
      const mayOrder = await withoutReports(() => tries.settleEarlierTries(page, 'app', wereMentioned?.(tries.payments.value)))
      if (tries.paid.value) await announcePayment(tries.paid.value, definition, displayFor())
      else if (tries.mustWait()) toast(tries.explainWait()!)
      if (mayOrder && !wereMentioned) acceptedForNext = tries.payments.value.map(({ id }) => id)
      void reportOpenPayments()
      return mayOrder
    }
  }

  const { acceptedHere, ...earlierOrders } = useEarlierOrders({
    kind, definition, thingOf, displayFor, withoutReports, reportOpenPayments: () => void reportOpenPayments(),
  })

  return {
    /** Wrap the page's payment function in this. If the mini-program reloads the app during a payment, the function runs again. */
    resumable,
    /** Returns true if the app has told the user that the order is paid, even if the page shows it as unpaid. */
    isPaymentTold: (number: string, subject?: string) => isPaymentTold({ thing: thingOf(subject), number }),

    /** Returns false if an earlier payment may have succeeded and the user doesn't choose to pay again. */
    settleEarlierPayments: (subject: string) => prepareOrder(subject, rememberNote())(),
    /**
     * For orders that the server can't cancel. The page's note isn't enough here, so the app asks. Call this function at the tap, and the
     * returned one before the new order is made. Without a `subject`, payments for all orders of this kind count. If the user is about to
     * pay an earlier order, pass its number: the app doesn't ask again about what they have tried for it on this page.
     */
    prepareOrder: (subject = '') => prepareOrder(subject),

    /** Does nothing if the user has left the page meanwhile. */
    async pay(popup: PaymentPopupRef, { subject, ...request }: DefinedRequest): Promise<PaymentOutcome> {
      if (topPage() !== page) return { status: 'cancel' }
      const thing = thingOf(subject ?? request.number)
      for (const id of [...acceptedForNext.splice(0), ...acceptedHere]) recordEvidence(id, 'accepted', { acceptedFor: request.number })
      const hasHint = rememberNote()(paymentsFor(thing))
      const outcome = await withoutReports(() => unifiedPay(popup, {
        secondaryAction: homeAddress, ...request, ...displayFor(request.number), thing, visit: page.visit, left: leaving.signal, hasHint,
      }, definition))
      if (outcome.status !== 'success') void reportOpenPayments()
      return outcome
    },

    ...earlierOrders,
  }
}

interface OrderPaymentDefinition<Order> extends PaymentDefinition {
  scene: PaymentScene
  webviewTitle: string
  subtitle?: string
  fetchBalance?: PaymentRequest['fetchBalance']
  /** True if the server answers `pay` with the order's record. */
  returnsOrder?: boolean
  /** Returns the whole answer of `request`. */
  pay: (order: Order & { number: string }, way: PayWay, code?: string) => Promise<CreateAnswer>
  resultActions: (number: string, extra: Record<string, unknown>) => ResultActions
}

export interface OrderPaymentOptions
  extends Pick<PaymentRequest, 'timeLeft' | 'chosenChannelCode' | 'onlineChannelCode' | 'paymentMethods'> {
  number: string
  subject?: string
  /** Yuan. */
  amount: number | string
  extra?: Record<string, unknown>
  webviewTitle?: string
  /** With false, the success page opens on top of the present page. */
  replaceCurrentPage?: boolean
}

/** What the success page shows. */
type OrderDetails = Pick<OrderPaymentOptions, 'number' | 'extra'> & Pick<PaymentOrder, 'amount' | 'payChannel' | 'paidAt'>

export function defineOrderPayment<Order extends object = object>(kind: string, definition: OrderPaymentDefinition<Order>) {
  const {
    scene, subtitle, fetchBalance = fetchWalletBalance, pay, resultActions, returnsOrder, ...others
  } = definition
  const usePayment = definePayment(kind, others)
  function actionsOf(number: string, extra: Record<string, unknown>) {
    const actions = resultActions(number, extra)
    return { retryAction: actions.primaryAction, ...actions }
  }
  const toPaymentOrder = ({ number, amount, extra = {}, payChannel = 'BALANCE', paidAt }: OrderDetails): PaymentOrder =>
    ({ scene: 'order', number, amount, payChannel, paidAt, extra, ...actionsOf(number, extra) })

  return (pageOptions?: MaybeRefOrGetter<PaymentPageOptions | undefined>) => {
    const payment = usePayment(pageOptions)
    return {
      ...payment,

      pay: payment.resumable((popup, options: Order & OrderPaymentOptions) => {
        const { number, subject, timeLeft, chosenChannelCode, onlineChannelCode, paymentMethods, replaceCurrentPage } = options
        const amount = Number(options.amount) || 0
        const extra = { amount, ...options.extra }
        return payment.pay(popup, {
          scene,
          number,
          subject,
          amount,
          title: '确认支付',
          ...(subtitle && { subtitle }),
          webviewTitle: options.webviewTitle ?? definition.webviewTitle,
          fetchBalance,
          payBalance: async ({ payChannel }) => ({ ...await pay(options, { payChannel }), returnsOrder }),
          createOrder: ({ payChannelCode, code }) => pay(options, { channelCode: payChannelCode }, code),
          ...actionsOf(number, extra),
          extra,
          timeLeft, chosenChannelCode, onlineChannelCode, paymentMethods, replaceCurrentPage,
        })
      }),

      showPaid: (order: OrderDetails, isOther?: boolean) => payment.showPaid(toPaymentOrder(order), isOther),
      endOrder: (order: OrderDetails, options: Parameters<typeof payment.endOrder>[1]) => payment.endOrder(toPaymentOrder(order), options),
      queryEarlierOrder: (earlier: EarlierOrder, order: OrderDetails) => payment.queryEarlierOrder(earlier, toPaymentOrder(order)),
    }
  }
}
