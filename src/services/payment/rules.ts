/**
 * The rules that decide whether a payment has succeeded. A payment may succeed days after the answer "unpaid", so that answer alone doesn't
 * end a try.
 */

/** One try to pay for something. The phone stores it before the call is sent. */
export interface Try {
  id: string
  /** The user who pays. Other users of the phone don't see the try. */
  user?: string
  /** What the user pays for. This name stays the same when a new try creates a new order. */
  thing: string
  /** Yuan. */
  amount: number
  way: 'balance' | 'app'
  /** The order's number, as soon as it is known. */
  number?: string
  /** The numbers of the orders that existed before the payment, if the payment creates its own order. */
  before?: string[]
  stage: 'calling' | 'unanswered' | 'refused' | 'opened' | 'paid'
  /** The app makes this many further queries. If they have no result, the user may decide to pay again. */
  patience: number
  /** The user has chosen to pay again although the result is unknown. */
  accepted?: boolean
  /** Another payment for this thing has succeeded, so if this payment succeeds, the user has paid twice. */
  doubled?: boolean
}

/** Something that the app has found out about a try. */
export type Evidence =
  /** An answer of the server says that the order is paid. */
  | 'paid'
  /** The order is closed, or the server has cancelled the payment. */
  | 'closed'
  /** The payment app is about to open. From now on the user may pay there at any time. */
  | 'opening'
  /** The payment app or the server says that the user has paid, but the order may not show the payment yet. */
  | 'taken'
  /** The server's answer is missing: it was lost, the app has restarted, or the user has left. */
  | 'unanswered'
  /** The server has refused the call. It may still have taken the money before it refused. */
  | 'refused'
  /** No payment was found. */
  | 'nothing'
  /** A query had no answer. */
  | 'silence'
  /** The user has chosen to pay again although the result is unknown. */
  | 'accepted'
  /** The user has read that the order is paid. */
  | 'told'

export const addTry = <Kept extends Try>(tries: Kept[], details: Omit<Kept, 'stage' | 'patience'>, patience = 15) =>
  [{ ...details, stage: 'calling', patience } as Kept, ...tries]

/** Returns the try after a piece of evidence, or nothing if it is over. */
export function updateTry<Kept extends Try>(payment: Kept, evidence: Evidence, number = payment.number): Kept | undefined {
  const { stage, way, patience } = payment
  if (evidence === 'told') return undefined
  // A paid try stays paid until the user has read the result. The listed evidence matters only while the call is running.
  if (stage === 'paid' || (stage !== 'calling' && ['opening', 'unanswered', 'refused'].includes(evidence))) return payment
  // The server has refused the call, and it finds no payment. So the try is over.
  if (evidence === 'nothing' && stage === 'refused') return undefined
  switch (evidence) {
    case 'paid': return { ...payment, stage: 'paid', number }
    case 'closed': return undefined
    case 'opening': return { ...payment, stage: 'opened', number }
    // The payment app opens only after the answer. Without an answer the user can't have paid there.
    case 'unanswered': return way === 'app' ? undefined : { ...payment, stage: 'unanswered' }
    case 'taken': return { ...payment, stage: 'unanswered', accepted: false }
    case 'refused': return { ...payment, stage: 'refused' }
    case 'accepted': return { ...payment, accepted: true }
    default: return { ...payment, patience: Math.max(patience - 1, 0) }
  }
}

/** Whether a try may be for this thing. A short name such as "wash-car:" matches all names that begin with it. */
export const isSameThing = ({ thing }: Pick<Try, 'thing'>, wanted: string) => thing.startsWith(wanted) || wanted.startsWith(thing)

/** Updates the tries after new evidence about the try `id`, whose order has this `number`. */
export function applyEvidence<Kept extends Try>(tries: Kept[], id: string, evidence: Evidence, number?: string, rule = updateTry) {
  const changed = tries.find(payment => payment.id === id)
  return tries.flatMap((payment): Kept | [] => {
    const isSame = changed && isTryOfUser(payment, changed.user) && isSameThing(payment, changed.thing)
    // When the user has read that an order is paid, all tries to pay this order are over.
    const isOver = evidence === 'told' && isSame && number && payment.number === number
    if (payment.id === id || isOver) return rule(payment, evidence, number) ?? []
    const doubled = payment.doubled || (evidence === 'told' && isSame)
    // This order belongs to the changed try. So no other try may take it for its own.
    const before = number && payment.before ? [...new Set([...payment.before, number])] : payment.before
    return { ...payment, ...(doubled && { doubled }), ...(before && { before }) }
  })
}

export interface ListedOrder {
  number: string
  isPaid: boolean
}

/** Finds the order that a payment has created: the first paid order that didn't exist before the try. */
export const findOrder = ({ before = [] }: Pick<Try, 'before'>, orders: ListedOrder[]) =>
  orders.find(({ number, isPaid }) => isPaid && !before.includes(number))

export const isTryOfUser = ({ user }: Try, userId?: string) => user === userId

/** Whether the app should query this try: its call has ended, and its result is unknown. */
export const isOpen = ({ stage }: Pick<Try, 'stage'>) => !['calling', 'paid'].includes(stage)
/** Whether the answer to a query is up to date: the try hasn't changed since the query, or the answer is "paid". */
export const isAnswerCurrent = (now?: Pick<Try, 'stage'>, asked?: Pick<Try, 'stage'>, isPaid = false) =>
  Boolean(asked && now && isOpen(now) && (isPaid || now.stage === asked.stage))

/** Whether the payment app or the server has said that the user has paid. For a payment in an app, the stage "unanswered" means this. */
export const isReportedPaid = ({ stage, way }: Pick<Try, 'stage' | 'way'>) => stage === 'paid' || (stage === 'unanswered' && way === 'app')

/** Whether it is safe to cancel the payment. A call without an answer may reach the server later, so the payment app must have opened. */
export const canCancel = ({ stage }: Try) => stage === 'opened'

/** The payment that the user wants now. Its order may exist already. */
export type NextPayment = Pick<Try, 'way' | 'number'>

/** Whether the user may pay again despite this try. The server never takes money from the balance twice for one order. */
const allowsAnother = ({ accepted, number, way }: Try, wanted: NextPayment) =>
  accepted || (number && number === wanted.number && way === 'balance' && wanted.way === 'balance')
/** Finds the tries after which another payment might charge the user twice. */
export const findDoubtfulTries = <Kept extends Try>(tries: Kept[], wanted: NextPayment) =>
  tries.filter(payment => !allowsAnother(payment, wanted))

/**
 * Decides what a tap on "pay" does: show the success ("tell"), wait ("busy", "wait"), ask whether to pay again ("ask"), or pay. Query the
 * earlier tries for the same thing before you call this.
 */
export function mayPay(tries: Try[], wanted: NextPayment) {
  if (tries.some(({ stage }) => stage === 'paid')) return 'tell'
  if (tries.some(({ stage }) => stage === 'calling')) return 'busy'
  const open = findDoubtfulTries(tries, wanted)
  // Only users who were in the payment app know whether they have paid. After a lost call, the app waits for the server.
  if (open.some(({ stage, patience }) => stage !== 'opened' && patience)) return 'wait'
  return open.length ? 'ask' : 'pay'
}
