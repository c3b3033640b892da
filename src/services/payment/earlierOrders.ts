/** What a page does about an order that the user has made earlier: it asks for its state, reports its payment, or cancels it. */
import { isRecordGone } from '@/api/failures'
import { toast } from '@/platform/dialogs'
import { formatAddress, usePage } from '@/platform/pages'
import { rejectAfter } from '@/platform/timers'
import {
  announceOtherPayment, announcePayment, forgetPaidOrder, openSuccessPage, type PaymentDefinition, type SuccessDisplay,
} from './announcePayment'
import { open } from './answers'
import { describeOpenPayment } from './earlierTries'
import { endOrder, type OrderCalls } from './endOrder'
import { isPaymentTold, isRecent, paymentsFor, recordEvidence, type Payment } from './ledger'
import { queryPayments } from './queryPayments'
import type { PaymentOrder } from './results'
import { isEndedFor, isSameThing } from './rules'

/** An order that the user has made earlier. The phone may know it under several numbers. */
export interface EarlierOrder {
  numbers: string[]
  /** Returns the subject of the order's payments. Only needed if orders of another kind may have the same number. */
  subjectOf?: (number: string) => string
}

interface OrderToEnd extends Pick<OrderCalls, 'cancel'> {
  subject?: string
  forget: () => unknown
}

export function useEarlierOrders({ kind, definition, thingOf, displayFor, withoutReports, reportOpenPayments }: {
  kind: string
  definition: PaymentDefinition
  thingOf: (subject?: string) => string
  displayFor: () => SuccessDisplay
  withoutReports: <Result>(act: () => Promise<Result>) => Promise<Result>
  reportOpenPayments: () => void
}) {
  const page = usePage()
  /** The user has chosen to pay again on this page, whatever becomes of these payments. */
  const acceptedHere = new Set<string>()

  /** Returns the order's payments that may have succeeded, unless the user has read of the success. */
  const listTries = ({ numbers, subjectOf }: EarlierOrder) => paymentsFor(thingOf())
    .filter(({ number = '', thing }) => numbers.includes(number) && isSameThing({ thing }, thingOf(subjectOf?.(number))))
  /** The user may have begun such a payment in the list of their orders, or before they opened this page again. */
  const isBegunElsewhere = ({ visit, begunOn }: Payment) => visit ? visit !== page.visit : begunOn !== formatAddress(page)

  /** Call this function when a page finds that an order is paid. `isOther` is true if the page now shows another order. */
  async function showPaid(order: PaymentOrder, isOther = false) {
    const { number } = order
    const known = paymentsFor(thingOf()).find(({ number: other, stage }) => other === number && stage !== 'calling')
    if (known) await announcePayment({ ...known, ...order, amount: known.amount }, definition, { isOther: () => isOther })
    else if (await (isOther ? announceOtherPayment : openSuccessPage)(definition, order)) forgetPaidOrder(kind, definition, order)
  }

  return {
    acceptedHere,
    showPaid,

    /**
     * Finds out what has become of an earlier order. "doubtful" means that the user may have paid it. If they have, they read so, and the
     * result is "told".
     */
    async queryEarlierOrder(
      earlier: EarlierOrder, order: PaymentOrder,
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
    },

    /**
     * Cancels an earlier order, so that a new one can take its place. Returns false if the user may have paid it, after telling them. If
     * the order is cancelled, or they read that it is paid, `forget` runs.
     */
    async endOrder(order: PaymentOrder, { subject, cancel, forget }: OrderToEnd) {
      const thing = thingOf(subject)
      const listTries = () => paymentsFor(thing).filter(({ number }) => number === order.number)
      const end = await withoutReports(() => endOrder({ query: () => definition.queryOrder(order), cancel }))
      const isTold = isPaymentTold({ thing, number: order.number })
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
      reportOpenPayments()
      return end.status === 'closed'
    },

    isBeingPaid: (order: EarlierOrder) => listTries(order).length > 0,
    isBeingPaidElsewhere: (order: EarlierOrder) => listTries(order).some(isBegunElsewhere),
    /** The user wants another order, though they may have paid this one. The cashier won't ask about it again. */
    acceptAnother: (order: EarlierOrder) => listTries(order).forEach(({ id }) => acceptedHere.add(id)),
    /** The numbers of the orders that the user has tried to pay within the last hour. */
    listTriedNumbers: (subjectOf: EarlierOrder['subjectOf']) => paymentsFor(thingOf()).filter(isRecent)
      .flatMap(({ number }) => number && listTries({ numbers: [number], subjectOf }).length ? number : []),
  }
}
