/**
 * Start here. A feature defines its kinds of payment with `defineOrderPayment` or `definePayment`, and pages call the result. After a tap:
 * 1. `unifiedPay.ts` lets the user choose how to pay, usually in the `cashier.ts`.
 * 2. `till.ts` takes the money. `earlierTries.ts` settles the earlier tries before that, `createAnswer.ts` reads the server's answer, and
 *    `wayToPay.ts` opens the payment app.
 * 3. `queryPayments.ts` asks for the result, and `announcePayment.ts` tells the user.
 *
 * `ledger.ts` stores each try on the phone. `rules.ts` decides what the app knows about it, and whether the user may pay again.
 * `unpaidOrders.ts` remembers the orders that a form has made before the payment, and `endOrder.ts` cancels them.
 *
 * The words: a page names a `subject`, such as a package. The phone stores it together with the kind of payment, as the `thing`. A success
 * is `told` once the user has read of it. `rules.ts` explains the other words that the phone stores, such as `accepted` and `doubled`.
 */
import { onScopeDispose, toValue, watch, type MaybeRefOrGetter } from 'vue'
import { isRecordGone } from '@/api/failures'
import type { PayWay } from '@/api/payWay'
import { toast } from '@/platform/dialogs'
import {
  couldReadFooterNotes, formatAddress, queueModal, onPageShow, refreshTopPage, topPage, useFooterNote, usePage,
} from '@/platform/pages'
import { rejectAfter } from '@/platform/timers'
import { open } from './answers'
import { queryPayments, repeatQuery } from './queryPayments'
import { endOrder, type OrderCalls } from './endOrder'
import type { CreateAnswer } from './createAnswer'
import { describeOpenPayment, findEarlierTries } from './earlierTries'
import { useResumedPayment } from './useResumedPayment'
import { isPaymentTold, isRecent, paymentsFor, recordEvidence, type Payment } from './ledger'
import { trackLostOrders } from './lostOrders'
import type { PaymentScene } from './paymentChannels'
import { homeAddress, type ResultActions, type SettledPayment } from './results'
import { canCancel, findDoubtfulTries, isEndedFor, isSameThing } from './rules'
import {
  announceOtherPayment, announcePayment, forgetPaidOrder, openSuccessPage, type PaymentDefinition, type SuccessDisplay,
} from './announcePayment'
import type { PaymentOutcome, PaymentPopupRef, PaymentRequest } from './types'
import { fetchWalletBalance, unifiedPay } from './unifiedPay'

export { showBalanceToast, showPaidToast } from './announcePayment'

export interface PaymentPageOptions extends Pick<SuccessDisplay, 'staysOpen'> {
  /** What the user pays for. */
  subject?: string
  orderId?: string
  /** The number of an order made on this page, whose payment is reported even after the user has changed the form. */
  madeOrder?: string
  reportsEarlier?: boolean
  onNothingToReport?: () => unknown
}

type DefinedRequest =
  Omit<PaymentRequest, 'thing' | 'visit' | 'left' | 'hasHint' | keyof SuccessDisplay> & Pick<PaymentPageOptions, 'subject'>

interface OrderToEnd extends Pick<OrderCalls, 'cancel'> {
  subject?: string
  forget: () => unknown
}

/** An order that the user has made earlier. The phone may know it under several numbers. */
interface EarlierOrder {
  numbers: string[]
  /** Returns the subject of the order's payments. Only needed if orders of another kind may have the same number. */
  subjectOf?: (number: string) => string
}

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
    const { subject, orderId, madeOrder } = options
    const matching = paymentsFor(thingOf(subject)).filter(({ number }) => subject || orderId === undefined || number === orderId)
    const madeHere = madeOrder ? paymentsFor(thingOf()).filter(({ number }) => number === madeOrder) : []
    return [...new Set([...matching, ...madeHere])]
  }
  function isOther({ number, visit }: Payment) {
    const { orderId, staysOpen, reportsEarlier } = toValue(pageOptions) ?? {}
    return orderId === undefined ? !staysOpen && !reportsEarlier && visit !== page.visit : number !== orderId
  }
  const displayFor = (paidOrder?: string): SuccessDisplay => ({
    staysOpen: toValue(pageOptions)?.staysOpen, isOther: payment => !(paidOrder && payment.number === paidOrder) && isOther(payment),
  })

  useFooterNote(() => {
    const { orderId, madeOrder: number = orderId } = toValue(pageOptions) ?? {}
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
  /** The same, but for all orders that the user makes on this page. */
  const acceptedHere = new Set<string>()
  function prepareOrder(subject: string, wereMentioned?: ReturnType<typeof rememberNote>) {
    const tries = findEarlierTries(thingOf(subject), definition)
    return async (orderId?: string) => {
      /** The cashier tells of these tries, or waits for their result. */
      const isLeftToCashier = ({ number, stage, visit }: Payment) => number === orderId && (stage !== 'opened' || visit === page.visit)
      if (orderId && findDoubtfulTries(tries.payments.value, { way: 'app', number: orderId }).every(isLeftToCashier)) return true
      const isSettled = await withoutReports(() => tries.settleEarlierTries('app', wereMentioned?.(tries.payments.value)))
      if (tries.paid.value) await announcePayment(tries.paid.value, definition, displayFor())
      else if (tries.mustWait()) toast(tries.explainWait()!)
      if (isSettled && !wereMentioned) acceptedForNext = tries.payments.value.map(({ id }) => id)
      void reportOpenPayments()
      return isSettled
    }
  }

  /** Returns the order's payments that may have succeeded, unless the user has read of the success. */
  const listTries = ({ numbers, subjectOf }: EarlierOrder) => paymentsFor(thingOf())
    .filter(({ number = '', thing }) => numbers.includes(number) && isSameThing({ thing }, thingOf(subjectOf?.(number))))
  /** The user may have begun such a payment in the list of their orders, or before they opened this page again. */
  const isBegunElsewhere = ({ visit, begunOn }: Payment) => visit ? visit !== page.visit : begunOn !== formatAddress(page)

  /**
   * Finds out what has become of an earlier order. "doubtful" means that the user may have paid it. If they have, they read so, and the
   * result is "told".
   */
  async function queryEarlierOrder(
    earlier: EarlierOrder, order: SettledPayment,
  ): Promise<'told' | 'doubtful' | 'unpaid' | 'closed' | 'missing'> {
    await queryPayments(listTries(earlier), definition)
    const tries = listTries(earlier).filter(payment => !isEndedFor(payment, {}))
    const paid = tries.find(({ stage }) => stage === 'paid')
    if (paid) await announcePayment(paid, definition, displayFor())
    if (tries.length) return paid ? 'told' : 'doubtful'
    // If the server can't be reached, the order counts as unpaid, because the phone knows of no payment.
    const state = await rejectAfter(4000, definition.queryOrder(order)).catch(error => isRecordGone(error) ? undefined : open)
    if (state?.status === 'paid') await showPaid({ ...order, paidAt: state.paidAt }, true)
    return !state ? 'missing' : ({ paid: 'told', closed: 'closed', failed: 'unpaid', open: 'unpaid' } as const)[state.status]
  }

  /** Call this function when a page finds that an order is paid. `isOther` is true if the page now shows another order. */
  async function showPaid(payment: SettledPayment, isOther = false) {
    const { outTradeNo: number } = payment
    const known = paymentsFor(thingOf()).find(({ number: other, stage }) => other === number && stage !== 'calling')
    if (known) await announcePayment({ ...known, ...payment, amount: known.amount, number }, definition, { isOther: () => isOther })
    else if (await (isOther ? announceOtherPayment : openSuccessPage)(definition, payment)) forgetPaidOrder(kind, definition, payment)
  }

  /**
   * Cancels an earlier order, so that a new one can take its place. Returns false if the user may have paid it, after telling them. If the
   * order is cancelled, or they read that it is paid, `forget` runs.
   */
  async function endEarlierOrder(order: SettledPayment, { subject, cancel, forget }: OrderToEnd) {
    const thing = thingOf(subject)
    const listTries = () => paymentsFor(thing).filter(({ number }) => number === order.outTradeNo)
    const end = await withoutReports(() => endOrder({ query: () => definition.queryOrder(order), cancel }))
    const isTold = isPaymentTold(thing, order.outTradeNo)
    if (isTold || ['closed', 'paid'].includes(end.status)) forget()
    if (end.status === 'closed') {
      // If a payment has arrived just before the cancellation, the server has refunded it, so the user needn't read of it.
      for (const { id, stage } of listTries()) recordEvidence(id, stage === 'paid' ? 'told' : 'closed')
    } else if (end.status === 'taken' && !isTold) {
      listTries().forEach(({ id }) => recordEvidence(id, 'taken'))
      toast(describeOpenPayment(listTries()) ?? '订单已支付，状态稍后更新')
    } else if (end.status === 'paid' && !isTold) await showPaid({ ...order, paidAt: end.paidAt }, true)
    else if (!isTold) {
      const reason = end.status === 'unknown' && end.reason
      toast(reason ? `上一笔订单无法取消：${reason}` : '上一笔订单的状态暂时查不到，请稍后再试')
    }
    void reportOpenPayments()
    return end.status === 'closed'
  }

  return {
    /** Wrap the page's payment function in this. If the mini-program reloads the app during a payment, the function runs again. */
    resumable,
    /** Returns true if the app has told the user that the order is paid, even if the page shows it as unpaid. */
    isPaymentTold: (orderId: string, subject?: string) => isPaymentTold(thingOf(subject), orderId),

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
      const thing = thingOf(subject ?? request.orderId)
      for (const id of [...acceptedForNext.splice(0), ...acceptedHere]) recordEvidence(id, 'accepted', { acceptedFor: request.orderId })
      const hasHint = rememberNote()(paymentsFor(thing))
      const outcome = await withoutReports(() => unifiedPay(popup, {
        secondaryAction: homeAddress, ...request, ...displayFor(request.orderId), thing, visit: page.visit, left: leaving.signal, hasHint,
      }, definition))
      if (outcome.status !== 'success') void reportOpenPayments()
      return outcome
    },

    showPaid,
    endOrder: endEarlierOrder,
    queryEarlierOrder,
    isBeingPaid: (order: EarlierOrder) => listTries(order).length > 0,
    isBeingPaidElsewhere: (order: EarlierOrder) => listTries(order).some(isBegunElsewhere),
    /** The user wants another order, though they may have paid this one. The cashier won't ask about it again. */
    acceptAnother: (order: EarlierOrder) => listTries(order).forEach(({ id }) => acceptedHere.add(id)),
    /** The numbers of the orders that the user has tried to pay within the last hour. */
    listTriedNumbers: (subjectOf: EarlierOrder['subjectOf']) => paymentsFor(thingOf()).filter(isRecent)
      .flatMap(({ number }) => number && listTries({ numbers: [number], subjectOf }).length ? number : []),
  }
}

interface OrderPaymentDefinition<Order> extends PaymentDefinition {
  scene: PaymentScene
  webviewTitle: string
  subtitle?: string
  fetchBalance?: PaymentRequest['fetchBalance']
  /** True if the server answers `pay` with the order's record. */
  returnsOrder?: boolean
  /** Returns the whole answer of `request`. It needs `showErrorToast: false`, because the cashier shows why a payment was refused. */
  pay: (order: Order & { orderId: string }, way: PayWay, code?: string) => Promise<CreateAnswer>
  resultActions: (orderId: string, extra: Record<string, unknown>) => ResultActions
}

export interface OrderPaymentOptions
  extends Pick<PaymentRequest, 'timeLeft' | 'chosenChannelCode' | 'onlineChannelCode' | 'paymentMethods'> {
  orderId: string
  subject?: string
  /** Yuan. */
  amount: number | string
  extra?: Record<string, unknown>
  webviewTitle?: string
  /** With false, the success page opens on top of the present page. */
  replaceCurrentPage?: boolean
}

/** What the success page shows. */
type OrderDetails = Pick<OrderPaymentOptions, 'orderId' | 'extra'> & Pick<SettledPayment, 'amount' | 'payChannel' | 'paidAt'>

export function defineOrderPayment<Order extends object = object>(kind: string, definition: OrderPaymentDefinition<Order>) {
  const {
    scene, subtitle, fetchBalance = fetchWalletBalance, pay, resultActions, returnsOrder, ...others
  } = definition
  const usePayment = definePayment(kind, others)
  function actionsOf(orderId: string, extra: Record<string, unknown>) {
    const actions = resultActions(orderId, extra)
    return { retryAction: actions.primaryAction, ...actions }
  }
  const toSettled = ({ orderId, amount, extra = {}, payChannel = 'BALANCE', paidAt }: OrderDetails): SettledPayment =>
    ({ scene: 'order', outTradeNo: orderId, amount, payChannel, paidAt, extra, ...actionsOf(orderId, extra) })

  return (pageOptions?: MaybeRefOrGetter<PaymentPageOptions | undefined>) => {
    const payment = usePayment(pageOptions)
    return {
      ...payment,

      pay: payment.resumable((popup, options: Order & OrderPaymentOptions) => {
        const { orderId, subject, timeLeft, chosenChannelCode, onlineChannelCode, paymentMethods, replaceCurrentPage } = options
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
          payBalance: async ({ payChannel }) => ({ ...await pay(options, { payChannel }), returnsOrder }),
          createOrder: ({ payChannelCode, code }) => pay(options, { channelCode: payChannelCode }, code),
          ...actionsOf(orderId, extra),
          extra,
          timeLeft, chosenChannelCode, onlineChannelCode, paymentMethods, replaceCurrentPage,
        })
      }),

      showPaid: (order: OrderDetails, isOther?: boolean) => payment.showPaid(toSettled(order), isOther),
      endOrder: (order: OrderDetails, options: Parameters<typeof payment.endOrder>[1]) => payment.endOrder(toSettled(order), options),
      queryEarlierOrder: (earlier: EarlierOrder, order: OrderDetails) => payment.queryEarlierOrder(earlier, toSettled(order)),
    }
  }
}
