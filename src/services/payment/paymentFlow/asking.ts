/**
 * Finding out how a payment ended. Only the order knows, and a question without an answer says nothing: it is asked
 * again, every second for half a minute, then less often, and at once when the network or the user is back.
 */
import { lifecycle } from '@/platform/lifecycle'
import { network } from '@/platform/network'
import { wait, within } from '@/platform/timers'
import { failureText, paymentStatus, type OrderPayState, type PaymentAnswer } from './answers'

export interface News {
  /** "unknown": nobody answered. */
  status: OrderPayState['status'] | 'unknown'
  answer?: PaymentAnswer
}

type Question = () => Promise<PaymentAnswer>

/** A silent server doesn't hold up the next question; a slow one gets more time with each. */
export async function askPayment(question: Question, asked = 0): Promise<News> {
  try {
    const answer = await within(Math.min(4000 * 2 ** asked, 20000), question())
    return { status: paymentStatus(answer), answer }
  } catch (error) {
    console.warn('查单失败', failureText(error))
    return { status: 'unknown' }
  }
}

/** How often somebody wanted to know at once. */
let calls = 0
const waiting = new Set<() => void>()
/** Ends the pauses between the questions, and the waiting for answers that may be from before. */
export function askNow() {
  calls++
  waiting.forEach(goOn => goOn())
}
lifecycle.on('show', askNow)
network.on('change', connected => void (connected && askNow()))

async function untilAskedNow<Result>(work: Promise<Result>) {
  let goOn!: () => void
  const cut = new Promise<undefined>(resolve => (goOn = () => resolve(undefined)))
  waiting.add(goOn)
  return Promise.race([work, cut]).finally(() => waiting.delete(goOn))
}

/** Tells each news, also that there is none, for as long as somebody wants to know. */
export async function followPayment(question: Question, hear: (news: News) => unknown, isWanted: () => boolean) {
  for (let asked = 0; isWanted(); asked++) {
    const before = calls
    const news = await untilAskedNow(askPayment(question, asked))
    if (news && before === calls && isWanted()) await hear(news)
    if (before === calls && isWanted()) await untilAskedNow(wait(asked < 30 ? 1000 : 10000))
    if (before !== calls) asked = -1
  }
}
