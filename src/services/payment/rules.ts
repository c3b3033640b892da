/**
 * A try is one attempt to pay. The app stores each try until its result is known and the user has read it. Evidence changes the stage of a
 * try. Age alone never ends it, because the user may have paid. But if the server says "unpaid" more than an hour after the payment began,
 * the try ends for all other orders, and after three days it ends altogether.
 */
import type { PaymentState } from './answers'

export interface Try {
  id: string
  /** Other users of the phone don't see the try. */
  user?: string
  /** What the user pays for, such as "wash-car:". A new attempt may create a new order, but this name stays the same. */
  thing: string
  /** Yuan. */
  amount: number
  way: 'balance' | 'app'
  number?: string
  /** The numbers of the orders that existed before the payment, if the payment creates its own order. */
  before?: string[]
  stage: Stage
  /**
   * The app makes this many further queries. If they have no result, the user may decide to pay again. After the payment app has opened,
   * they may decide at once, because they know best whether they have paid there.
   */
  patience: number
  /** The user has chosen to pay again although the result is unknown. */
  accepted?: boolean
  /** The order for which they have chosen this. Without it, their choice counts for every order. */
  acceptedFor?: string
  /** The user has read that another payment for this thing has succeeded. */
  doubled?: boolean
  /** The server has said that the order is unpaid, more than an hour after the payment began. */
  isLongUnpaid?: boolean
  /** Why the user hasn't paid, as the payment app has reported it. The app still queries the result. */
  reportedFailure?: string
  /** True if the app has removed the payment elsewhere while it was asleep here. The next answer about its result ends it. */
  isGone?: boolean
}

type Stage =
  /** The app waits for the server's answer to this payment. */
  | 'calling'
  /** The server may have taken the money: its answer got lost, or the payment app reports a payment that the order doesn't show yet. */
  | 'unanswered'
  /** The server has refused the payment, but may have taken the money. */
  | 'refused'
  /** The payment app has opened, where the user may pay at any time. */
  | 'opened'
  /** The payment has succeeded, and the user hasn't read this yet. */
  | 'paid'

/** What the app has learned about a try. */
export type Evidence =
  /** The server says that the order is paid. */
  | 'paid'
  /** Nobody can pay any more: the order is closed, or the server has cancelled the payment. */
  | 'closed'
  /** The payment app opens. */
  | 'opening'
  /** The payment app or the server says that the user has paid, but the order may not show the payment yet. */
  | 'taken'
  /** The call that should pay has ended without an answer, or the user no longer wants to wait for it. */
  | 'unanswered'
  /** The server has refused to pay. */
  | 'refused'
  /** The app has queried the result, and the order isn't paid. */
  | 'nothing'
  /** The same more than an hour after the payment began, but the server hasn't said that the order is unpaid. */
  | 'nothingForAnHour'
  /** The server says that the order is unpaid, more than an hour after the payment began. */
  | 'unpaidForAnHour'
  /** More than three days after the payment began, the server says this, or doesn't find the order any more. */
  | 'unpaidForDays'
  /** The app has queried the result and got no answer. */
  | 'silence'
  /** The user wants to pay again although the result is unknown. */
  | 'accepted'
  /** The user has read that this payment has succeeded. */
  | 'told'

/** The `patience` of a new try. */
export const fullPatience = 15
export const addTry = <Kept extends Try>(tries: Kept[], details: Omit<Kept, 'stage' | 'patience'>, patience = fullPatience) =>
  [{ ...details, stage: 'calling', patience } as Kept, ...tries]

const notPaid: Evidence[] = ['nothing', 'nothingForAnHour', 'unpaidForAnHour', 'unpaidForDays']
const countQuery = <Kept extends Try>(payment: Kept) => ({ ...payment, patience: Math.max(payment.patience - 1, 0) })

export function updateTry<Kept extends Try>(payment: Kept, evidence: Evidence, number = payment.number): Kept | undefined {
  const { stage, way } = payment
  if (evidence === 'told') return undefined
  // A paid try stays paid until the user has read the result.
  if (stage === 'paid') return payment
  // This evidence comes from the call, so it's too late if the call has already ended.
  if (stage !== 'calling' && ['opening', 'unanswered', 'refused'].includes(evidence)) return payment
  // The server has refused the payment, and the order isn't paid, so no money was taken.
  if (notPaid.includes(evidence) && stage === 'refused') return undefined
  if (evidence === 'unpaidForDays' && !isReportedPaid(payment)) return undefined
  switch (evidence) {
    case 'paid': return { ...payment, stage: 'paid', number }
    case 'closed': return undefined
    case 'opening': return { ...payment, stage: 'opened', number }
    // The payment app opens only after the answer. Without an answer the user can't have paid there.
    case 'unanswered': return way === 'app' ? undefined : { ...payment, stage: 'unanswered' }
    case 'taken': return { ...payment, stage: 'unanswered', accepted: false }
    case 'refused': return { ...payment, stage: 'refused' }
    case 'accepted': return { ...payment, accepted: true }
    // A payment from the balance succeeds at once or never, so further queries don't help.
    case 'nothingForAnHour': return way === 'balance' ? { ...payment, patience: 0 } : countQuery(payment)
    case 'unpaidForAnHour': return { ...countQuery(payment), isLongUnpaid: true }
    default: return countQuery(payment)
  }
}

/** A short name such as "wash-car:" matches all names that begin with it. */
export const isSameThing = ({ thing }: Pick<Try, 'thing'>, wanted: string) => thing.startsWith(wanted) || wanted.startsWith(thing)

/**
 * If the user has read of a success, the other tries for the same order end too, and those for other orders are marked as `doubled`.
 * With `rule`, `rules.test.ts` tries weakened rules.
 */
export function applyEvidence<Kept extends Try>(tries: Kept[], id: string, evidence: Evidence, number?: string, rule = updateTry) {
  const changed = tries.find(payment => payment.id === id)
  return tries.flatMap((payment): Kept | [] => {
    const isSame = changed && isTryOfUser(payment, changed.user) && isSameThing(payment, changed.thing)
    const isOver = evidence === 'told' && isSame && number && payment.number === number
    if (payment.id === id || isOver) return rule(payment, evidence, number) ?? []
    const doubled = payment.doubled || (evidence === 'told' && isSame)
    const before = number && payment.before ? [...new Set([...payment.before, number])] : payment.before
    return { ...payment, ...(doubled && { doubled }), ...(before && { before }) }
  })
}

export interface ListedOrder {
  number: string
  isPaid: boolean
  createTime?: string
  /** Whether the order holds a coupon while it is unpaid. */
  hasCoupon?: boolean
}

export const findOrder = ({ before = [] }: Pick<Try, 'before'>, orders: ListedOrder[]) =>
  orders.find(({ number, isPaid }) => isPaid && !before.includes(number))

export const isTryOfUser = ({ user }: Try, userId?: string) => user === userId

export const isResultUnknown = ({ stage }: Pick<Try, 'stage'>) => !['calling', 'paid'].includes(stage)
/** The answer "paid" counts even if the try has changed since the query. */
export const isAnswerCurrent = (now?: Pick<Try, 'stage'>, asked?: Pick<Try, 'stage'>, isPaid = false) =>
  Boolean(asked && now && isResultUnknown(now) && (isPaid || now.stage === asked.stage))

export const isReportedPaid = ({ stage, way }: Pick<Try, 'stage' | 'way'>) => stage === 'paid' || (stage === 'unanswered' && way === 'app')

/** A call without an answer may reach the server later, so its payment can't be cancelled safely. */
export const canCancel = ({ stage }: Try) => stage === 'opened'

/** In ms. A provider may report a payment up to an hour late. */
export const longestDelay = 3600 * 1000
/** In ms. After three days, an answer "unpaid" is final, and the server may have deleted the order. */
const longestDoubt = 3 * 24 * longestDelay

interface QueryResult {
  /** The order's status. It is missing if the server doesn't find the order. */
  status?: PaymentState['status']
  /** What became of the app's call to cancel the order. If the server refuses it, the app queries the order again. */
  cancellation?: 'cancelled' | 'unanswered'
  /** The time from the payment's beginning to the query, in ms. */
  age: number
}

/** Decides what the result of a query proves about the payment. */
export function evidenceFromQuery(payment: Try, { status, cancellation, age }: QueryResult): Evidence {
  if (status === 'paid') return 'paid'
  if (status === 'failed' || status === 'closed' || cancellation === 'cancelled' || payment.isGone) return 'closed'
  // A reported failure no longer counts if the payment app or the server has said since then that the user has paid.
  const hasFailed = payment.reportedFailure !== undefined && canCancel(payment)
  // Without an answer to the cancellation, the server may have refused it because the user has paid.
  if (hasFailed && cancellation !== 'unanswered') return 'closed'
  if (age > longestDoubt) return 'unpaidForDays'
  if (age > longestDelay) return status ? 'unpaidForAnHour' : 'nothingForAnHour'
  return 'nothing'
}

export type NextPayment = Pick<Try, 'way' | 'number'>

/** The try has been unpaid for so long that it no longer matters for other orders. */
export const isEndedFor = (payment: Try, { number }: Pick<NextPayment, 'number'>) =>
  Boolean(payment.isLongUnpaid) && payment.number !== number && !isReportedPaid(payment)

/** The server never takes money from the balance twice for one order. */
const isSafe = (payment: Try, wanted: NextPayment) => isEndedFor(payment, wanted)
  || (Boolean(payment.number) && payment.number === wanted.number && payment.way === 'balance' && wanted.way === 'balance')
export const isAccepted = ({ accepted, acceptedFor }: Try, { number }: NextPayment) => accepted && (!acceptedFor || acceptedFor === number)
/** After these tries, another payment might charge the user twice. The user hasn't agreed to that yet. */
export const findDoubtfulTries = <Kept extends Try>(tries: Kept[], wanted: NextPayment) =>
  tries.filter(payment => !isAccepted(payment, wanted) && !isSafe(payment, wanted))

/** A note mentions the latest of these tries until its result is known, even after the user has agreed to pay again. */
export const findTriesToMention = <Kept extends Try>(tries: Kept[], wanted: NextPayment) =>
  tries.filter(payment => isResultUnknown(payment) && !(payment.accepted && payment.doubled) && !isSafe(payment, wanted))

type Verdict =
  | 'pay'
  /** An earlier try has succeeded. The app tells the user, and takes no more money. */
  | 'tell'
  /** The call of an earlier try is still running. */
  | 'busy'
  /** The app first makes more queries about an earlier try. */
  | 'wait'
  /** The app asks whether the user wants to pay again, although they might pay twice. */
  | 'ask'

/** Decides what a tap on "pay" does. Query the earlier tries for the same thing before you call this function. */
export function mayPay(tries: Try[], wanted: NextPayment): Verdict {
  if (tries.some(({ stage }) => stage === 'paid')) return 'tell'
  if (tries.some(({ stage }) => stage === 'calling')) return 'busy'
  const doubtful = findDoubtfulTries(tries, wanted)
  if (doubtful.some(({ stage, patience }) => stage !== 'opened' && patience)) return 'wait'
  return doubtful.length ? 'ask' : 'pay'
}
