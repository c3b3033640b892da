/** Finding out how payments ended. Only their orders know, and a question without an answer says nothing. */
import { settlingTime, type ApiError } from '@/api/request'
import { lifecycle } from '@/platform/lifecycle'
import { network } from '@/platform/network'
import { wait, within } from '@/platform/timers'
import { failureText, open, saysPaid, type PaymentState } from './answers'
import { endLeftCalls, findPayment, note, type Payment } from './ledger'
import type { SettledPayment } from './results'
import { canGiveUp, findOrder, isAskedFor, isOpen, type ListedOrder } from './rules'

type AskedPayment = Partial<SettledPayment>

/** How the service is asked for one kind of payments. A rejection says nothing about them. */
export interface Questions {
  queryOrder: (payment: SettledPayment) => Promise<PaymentState | undefined>
  /** For what is ordered by paying for it: the user's orders that could be this one, paid or not. */
  listOrders?: (payment: AskedPayment) => Promise<ListedOrder[]>
  /**
   * For what can be bought only once, and has no order before: tells after a refusal whether somebody has paid it, who may be
   * somebody else.
   */
  querySubject?: (payment: AskedPayment) => Promise<PaymentState | undefined>
  /** Gives up an order that isn't paid. The service confirms it only once nobody can pay it any more. */
  onCancelOrder?: (payment: SettledPayment) => Promise<{ code?: unknown } | void>
}

/** How a try ended without a payment. */
export interface End {
  /** The try, as it was. */
  known: Payment
  /** Nobody can pay the order any more, not by another way either. */
  closed: string
  /** Why this try came to nothing. */
  reason: string
  /** The service refused, and nobody has found a payment. */
  isRefusal?: boolean
}

/** The service's word on a try, and the order that it is about. A slow service gets more time with each question. */
function findAnswer(payment: Payment, { queryOrder, listOrders, querySubject }: Questions) {
  const answer = async (): Promise<{ state?: PaymentState, order?: SettledPayment }> => {
    const outTradeNo = payment.number ?? (payment.before && findOrder(payment, await listOrders!(payment))?.number)
    if (!outTradeNo) return { state: payment.stage === 'refused' ? await querySubject?.(payment) : undefined }
    const order = { ...payment, outTradeNo }
    return { state: await queryOrder(order), order }
  }
  return within(Math.min(4000 * 2 ** Math.max(0, 15 - payment.patience), 20000), answer())
}

interface Purpose {
  /** Another payment is to follow: one that waits in a payment app is given up, where that can be. */
  givesUp?: boolean
  /** Why it is all but sure that nobody has paid: no app has opened, or WeChat says so. Then finding no payment is enough. */
  isVain?: string
}

/** Asks for one try. Answers how it ended, if it did so without a payment. */
async function askFor(payment: Payment, questions: Questions, { givesUp, isVain }: Purpose): Promise<End | undefined> {
  const { id, reason = isVain ?? '' } = payment
  const isMeant = (isPaid?: boolean) => isAskedFor(findPayment(id), payment, isPaid)
  try {
    // The balance may have paid all the same, and nobody may read that nothing was taken because its order shows a moment later.
    if (payment.stage === 'refused' && payment.way === 'balance') await wait(settlingTime)
    const { state = open, order } = await findAnswer(payment, questions)
    const canCancel = state.status === 'open' && givesUp && order && questions.onCancelOrder && canGiveUp(payment)
    const answer = canCancel && await questions.onCancelOrder!(order).catch((error: ApiError) => error)
    const isCancelled = answer && answer.code === 200
    if (canCancel && !isCancelled) {
      // One that the service keeps may just have been paid, even if its record doesn't say so yet.
      const taken = saysPaid(failureText(answer, '')) && isMeant() && note(id, 'taken')
      return await askFor(taken || payment, questions, taken ? {} : { isVain })
    }
    if (!isMeant(state.status === 'paid')) return
    if (state.status === 'paid') return void note(id, 'paid', { number: state.number || order?.outTradeNo, paidAt: state.paidAt })
    const isOver = isCancelled || isVain !== undefined || state.status !== 'open'
    if (note(id, isOver ? 'closed' : 'nothing')) return
    if (state.status === 'closed') return { known: payment, closed: state.reason, reason: '' }
    if (reason) return { known: payment, closed: '', reason, isRefusal: true }
    return { known: payment, closed: '', reason: state.status === 'failed' ? state.reason : '' }
  } catch (error) {
    console.warn('查单失败', failureText(error))
    if (isMeant()) note(id, 'silence')
  }
}

/** Asks for those that are open, and answers how some of them ended without a payment. */
export async function ask(payments: Payment[], questions: Questions, purpose: Purpose = {}) {
  await endLeftCalls(payments)
  const known = payments.flatMap(({ id }) => findPayment(id) ?? [])
  const ends = await Promise.all(known.filter(isOpen).map(payment => askFor(payment, questions, purpose)))
  return ends.filter(end => end !== undefined)
}

/** Ends the pauses between the questions. */
const waiting = new Set<() => void>()
export const askNow = () => waiting.forEach(goOn => goOn())
lifecycle.on('show', askNow)
network.on('change', connected => void (connected && askNow()))
network.on('return', askNow)

function untilAskedNow(work: Promise<unknown>) {
  let goOn!: () => void
  const cut = new Promise<void>(resolve => (goOn = resolve))
  waiting.add(goOn)
  return Promise.race([work, cut]).finally(() => waiting.delete(goOn))
}

/** Asks at once, then every four seconds, and as soon as the network or the user is back. */
export async function follow(question: () => Promise<unknown>, isWanted: () => boolean) {
  while (isWanted()) {
    await untilAskedNow(question())
    if (isWanted()) await untilAskedNow(wait(4000))
  }
}
