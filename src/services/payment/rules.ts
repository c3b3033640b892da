/**
 * The rules that decide what became of a payment. They use neither a clock nor the network, since an answer may come a second or a
 * week late. Only evidence ends a try. Silence, "unpaid", "not in the list" and "unknown number" are no evidence. `rules.test.ts`
 * tries everything that a service, a provider, a phone and a person can do, in every order.
 */

/** One try to pay for something. The phone stores it before the call is sent. */
export interface Try {
  id: string
  /** The user who pays. Other users of the phone don't see the try. */
  user?: string
  /** The name of what is paid for. It exists before the order, since each try may make an order of its own. */
  thing: string
  /** Yuan. */
  amount: number
  way: 'balance' | 'app'
  /** The order's number, as soon as it is known. */
  number?: string
  /** For a payment from the balance that makes its own order: the numbers of the user's other orders. */
  before?: string[]
  stage: 'calling' | 'unanswered' | 'refused' | 'opened' | 'paid'
  /** After this many further queries without a result the user decides. */
  patience: number
  /** The user has chosen to pay again although the result is unknown. */
  accepted?: boolean
  /** The user has read meanwhile that another payment for the same thing succeeded. */
  doubled?: boolean
}

/** A piece of evidence about a try. */
export type Evidence =
  /** The service says so, in any answer. */
  | 'paid'
  /** The order is closed, or the service has given the payment up. */
  | 'closed'
  /** The payment app is about to open: from now on the user may pay there, however late. */
  | 'opening'
  /** The payment app says that the user has paid, or the service refuses to give the payment up. The order says so later. */
  | 'taken'
  /** The service's answer is missing: it was lost, the app has restarted, or the user has left. */
  | 'unanswered'
  /** The service has refused. It won't act on this call any more, but may have acted before. */
  | 'refused'
  /** No payment was found. */
  | 'nothing'
  /** A query had no answer. */
  | 'silence'
  | 'accepted'
  /** The user has read that it is paid. */
  | 'told'

export const addTry = <Kept extends Try>(tries: Kept[], own: Omit<Kept, 'stage' | 'patience'>, patience = 15) =>
  [{ ...own, stage: 'calling', patience } as Kept, ...tries]

/** Returns the try after a piece of evidence, or nothing if it is over. */
export function updateTry<Kept extends Try>(known: Kept, is: Evidence, number = known.number): Kept | undefined {
  const { stage, way, patience } = known
  if (is === 'told') return undefined
  // A call that was given up before has no news.
  if (stage === 'paid' || (stage !== 'calling' && ['opening', 'unanswered', 'refused'].includes(is))) return known
  // The service won't act on a refused call any more, so no payment found is proof enough.
  if (is === 'nothing' && stage === 'refused') return undefined
  switch (is) {
    case 'paid': return { ...known, stage: 'paid', number }
    case 'closed': return undefined
    case 'opening': return { ...known, stage: 'opened', number }
    // Without the answer no payment app has opened, so nobody can have paid.
    case 'unanswered': return way === 'app' ? undefined : { ...known, stage: 'unanswered' }
    case 'taken': return { ...known, stage: 'unanswered', accepted: false }
    case 'refused': return { ...known, stage: 'refused' }
    case 'accepted': return { ...known, accepted: true }
    default: return { ...known, patience: Math.max(patience - 1, 0) }
  }
}

/** Whether a try may be for this thing. One name may be only the beginning of the other. */
export const isFor = ({ thing }: Pick<Try, 'thing'>, wanted: string) => thing.startsWith(wanted) || wanted.startsWith(thing)

/** Returns all tries after a piece of evidence about one. Its order belongs to no other try. */
export function applyEvidence<Kept extends Try>(tries: Kept[], id: string, is: Evidence, number?: string, rule = updateTry) {
  const told = tries.find(other => other.id === id)
  return tries.flatMap((known): Kept | [] => {
    const isSame = told && isTryOf(known, told.user) && isFor(known, told.thing)
    if (known.id === id || (is === 'told' && isSame && number && known.number === number)) return rule(known, is, number) ?? []
    const doubled = known.doubled || (is === 'told' && isSame)
    const before = number && known.before ? [...new Set([...known.before, number])] : known.before
    return { ...known, ...(doubled && { doubled }), ...(before && { before }) }
  })
}

export interface ListedOrder {
  number: string
  isPaid: boolean
}

/** Finds the order of a payment whose answer was lost. The latest try chooses first. */
export const findOrder = ({ before = [] }: Pick<Try, 'before'>, orders: ListedOrder[]) =>
  orders.find(({ number, isPaid }) => isPaid && !before.includes(number))

export const isTryOf = ({ user }: Try, own?: string) => user === own

/** Whether the service can be asked about this try. */
export const isOpen = ({ stage }: Pick<Try, 'stage'>) => !['calling', 'paid'].includes(stage)
/** Whether the answer to a query still counts: the try must stand as it did then. "Paid" always counts for an open try. */
export const isAskedFor = (now?: Pick<Try, 'stage'>, asked?: Pick<Try, 'stage'>, isPaid = false) =>
  Boolean(asked && now && isOpen(now) && (isPaid || now.stage === asked.stage))

/** The user has paid, as the order says, or the payment app: a lost call to one ends its try. */
export const isTaken = ({ stage, way }: Pick<Try, 'stage' | 'way'>) => stage === 'paid' || (stage === 'unanswered' && way === 'app')

/** Only what waits in a payment app can be given up: a lost call may still come. */
export const canGiveUp = ({ stage }: Try) => stage === 'opened'

/** The payment that the user wants now. Its order may exist already. */
export type Wanted = Pick<Try, 'way' | 'number'>

/** Whether another payment beside this try does no harm: the balance pays the same order only once. */
const isHarmless = ({ accepted, number, way }: Try, wanted: Wanted) =>
  accepted || (number && number === wanted.number && way === 'balance' && wanted.way === 'balance')
/** The tries that may have been paid: another payment would be a second one. */
export const findDoubtfulTries = <Kept extends Try>(tries: Kept[], wanted: Wanted) => tries.filter(known => !isHarmless(known, wanted))

/**
 * Decides what a tap on "pay" leads to, after the user's earlier tries for the same thing were queried. Further taps meanwhile don't
 * count.
 */
export function mayPay(tries: Try[], wanted: Wanted) {
  if (tries.some(({ stage }) => stage === 'paid')) return 'tell'
  if (tries.some(({ stage }) => stage === 'calling')) return 'busy'
  const open = findDoubtfulTries(tries, wanted)
  // A user who was in a payment app knows whether they have paid. About a lost call nobody knows.
  if (open.some(({ stage, patience }) => stage !== 'opened' && patience)) return 'wait'
  return open.length ? 'ask' : 'pay'
}
