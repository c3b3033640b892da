/** Finds out how payments have ended. Only their orders show that; a query without an answer proves nothing. */
import { settlingTime, type ApiError } from '@/api/request'
import { lifecycle } from '@/platform/lifecycle'
import { network } from '@/platform/network'
import { wait, within } from '@/platform/timers'
import { failureText, open, saysPaid, type PaymentState } from './answers'
import { endLeftCalls, findPayment, recordEvidence, type Payment } from './ledger'
import type { SettledPayment } from './results'
import { canGiveUp, findOrder, isAskedFor, isOpen, type ListedOrder } from './rules'

type AskedPayment = Partial<SettledPayment>

/** The calls that query the payments of one kind. A rejected call proves nothing. */
export interface PaymentQueries {
  queryOrder: (payment: SettledPayment) => Promise<PaymentState | undefined>
  /** For orders that are made by paying for them: lists the user's orders, paid or not, that could be this one. */
  listOrders?: (payment: AskedPayment) => Promise<ListedOrder[]>
  /** For a thing that can be bought only once: returns after a refusal whether anybody has paid for it. */
  querySubject?: (payment: AskedPayment) => Promise<PaymentState | undefined>
  /** Gives up an order that isn't paid. The service confirms it only once nobody can pay it any more. */
  onCancelOrder?: (payment: SettledPayment) => Promise<{ code?: unknown } | void>
}

/** Tells how a try has ended without a payment. */
export interface End {
  /** The try as it was before. */
  known: Payment
  /** The reason why nobody can pay the order any more, whatever the method. */
  closed: string
  /** The reason why this try has failed. */
  reason: string
  /** The service has refused, and there is no payment. */
  isRefusal?: boolean
}

/** Loads the state of a try, and its order. A slow service gets more time with each query. */
function findAnswer(payment: Payment, { queryOrder, listOrders, querySubject }: PaymentQueries) {
  const answer = async (): Promise<{ state?: PaymentState, order?: SettledPayment }> => {
    const outTradeNo = payment.number ?? (payment.before && findOrder(payment, await listOrders!(payment))?.number)
    if (!outTradeNo) return { state: payment.stage === 'refused' ? await querySubject?.(payment) : undefined }
    const order = { ...payment, outTradeNo }
    return { state: await queryOrder(order), order }
  }
  return within(Math.min(4000 * 2 ** Math.max(0, 15 - payment.patience), 20000), answer())
}

interface Purpose {
  /** Another payment is to follow, so a payment that waits in a payment app is given up if possible. */
  givesUp?: boolean
  /** The reason why hardly anybody can have paid: no app has opened, or WeChat says so. Then no payment found is proof enough. */
  isVain?: string
}

/** Queries one try, and returns how it has ended if that was without a payment. */
async function queryPayment(payment: Payment, questions: PaymentQueries, { givesUp, isVain }: Purpose): Promise<End | undefined> {
  const { id, reason = isVain ?? '' } = payment
  const isMeant = (isPaid?: boolean) => isAskedFor(findPayment(id), payment, isPaid)
  try {
    // The balance may have paid in spite of the refusal, and the order may show it only a moment later.
    if (payment.stage === 'refused' && payment.way === 'balance') await wait(settlingTime)
    const { state = open, order } = await findAnswer(payment, questions)
    const canCancel = state.status === 'open' && givesUp && order && questions.onCancelOrder && canGiveUp(payment)
    const answer = canCancel && await questions.onCancelOrder!(order).catch((error: ApiError) => error)
    const isCancelled = answer && answer.code === 200
    if (canCancel && !isCancelled) {
      // If the service doesn't give the payment up, somebody may just have paid, though the record doesn't say so yet.
      const taken = saysPaid(failureText(answer, '')) && isMeant() && recordEvidence(id, 'taken')
      return await queryPayment(taken || payment, questions, taken ? {} : { isVain })
    }
    if (!isMeant(state.status === 'paid')) return
    if (state.status === 'paid') return void recordEvidence(id, 'paid', { number: state.number || order?.outTradeNo, paidAt: state.paidAt })
    const isOver = isCancelled || isVain !== undefined || state.status !== 'open'
    if (recordEvidence(id, isOver ? 'closed' : 'nothing')) return
    if (state.status === 'closed') return { known: payment, closed: state.reason, reason: '' }
    if (reason) return { known: payment, closed: '', reason, isRefusal: true }
    return { known: payment, closed: '', reason: state.status === 'failed' ? state.reason : '' }
  } catch (error) {
    console.warn('查单失败', failureText(error))
    if (isMeant()) recordEvidence(id, 'silence')
  }
}

/** Queries all open tries, and returns those that have ended without a payment. */
export async function queryPayments(payments: Payment[], questions: PaymentQueries, purpose: Purpose = {}) {
  await endLeftCalls(payments)
  const known = payments.flatMap(({ id }) => findPayment(id) ?? [])
  const ends = await Promise.all(known.filter(isOpen).map(payment => queryPayment(payment, questions, purpose)))
  return ends.filter(end => end !== undefined)
}

/** These functions end the pauses between two queries. */
const waiting = new Set<() => void>()
export const queryPaymentsNow = () => waiting.forEach(goOn => goOn())
lifecycle.on('show', queryPaymentsNow)
network.on('change', connected => void (connected && queryPaymentsNow()))
network.on('return', queryPaymentsNow)

function untilQueriedNow(work: Promise<unknown>) {
  let goOn!: () => void
  const cut = new Promise<void>(resolve => (goOn = resolve))
  waiting.add(goOn)
  return Promise.race([work, cut]).finally(() => waiting.delete(goOn))
}

/** Runs a query at once, then every four seconds, and as soon as the network or the user is back. */
export async function repeatQuery(question: () => Promise<unknown>, isWanted: () => boolean) {
  while (isWanted()) {
    await untilQueriedNow(question())
    if (isWanted()) await untilQueriedNow(wait(4000))
  }
}
