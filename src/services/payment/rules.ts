/**
 * How the app decides what became of a payment. These rules know neither a clock nor the network: whatever comes late may come
 * a second or a week later. Only evidence ends a try; silence, "unpaid", "not in the list" and "unknown number" are none.
 * `rules.test.ts` lets a service, a provider, a phone and a person do their worst, in every order.
 */

/** One try to pay for something, written down before its call leaves the phone. */
export interface Try {
  id: string
  /** Who pays: nobody else who signs in on this phone can ask for it, sees it or is held up by it. */
  user?: string
  /** What is paid for, by a name that it has before anything is ordered: another try may make another order. */
  thing: string
  /** Yuan. */
  amount: number
  way: 'balance' | 'app'
  /** The order's, as soon as it is known. */
  number?: string
  /** For a payment from the balance that makes its order: the user's orders that can't be it. */
  before?: string[]
  stage: 'calling' | 'unanswered' | 'refused' | 'opened' | 'paid'
  /** How many questions may still bring no result until the person has to decide. */
  patience: number
  /** The person has chosen to pay again although nobody knows the result. */
  accepted?: boolean
  /** Another payment for the same thing has been told meanwhile. */
  doubled?: boolean
}

/** What somebody has said of a try. */
export type Evidence =
  /** The service's word, in whatever answer. */
  | 'paid'
  /** The order is closed, or the service has confirmed that it gives the payment up. */
  | 'closed'
  /** Written before the payment app opens, which needs this record: somebody may pay there, however late. */
  | 'opening'
  /** The payment app's word that the user has paid there, or the service's, which then won't give it up. Its order says so later. */
  | 'taken'
  /** Not the service's own answer, a restart meanwhile, or the person has left. */
  | 'unanswered'
  /** The service won't act any more, but may have acted. */
  | 'refused'
  /** No payment was found. */
  | 'nothing'
  /** Nobody has answered a question. */
  | 'silence'
  | 'accepted'
  /** The user has read that it is paid. */
  | 'told'

export const begin = <Kept extends Try>(tries: Kept[], own: Omit<Kept, 'stage' | 'patience'>, patience = 15) =>
  [{ ...own, stage: 'calling', patience } as Kept, ...tries]

/** What is known of a try after a piece of evidence; nothing when it is over. */
export function next<Kept extends Try>(known: Kept, is: Evidence, number = known.number): Kept | undefined {
  const { stage, way, patience } = known
  if (is === 'told') return undefined
  // What comes of a call after it was given up is no news.
  if (stage === 'paid' || (stage !== 'calling' && ['opening', 'unanswered', 'refused'].includes(is))) return known
  // The service won't act on a refused call any more: that nobody finds a payment is enough.
  if (is === 'nothing' && stage === 'refused') return undefined
  switch (is) {
    case 'paid': return { ...known, stage: 'paid', number }
    case 'closed': return undefined
    case 'opening': return { ...known, stage: 'opened', number }
    // Without its parameters no app takes money.
    case 'unanswered': return way === 'app' ? undefined : { ...known, stage: 'unanswered' }
    case 'taken': return { ...known, stage: 'unanswered', accepted: false }
    case 'refused': return { ...known, stage: 'refused' }
    case 'accepted': return { ...known, accepted: true }
    default: return { ...known, patience: Math.max(patience - 1, 0) }
  }
}

/** One name may only be the beginning of the other: then what it stands for may be the same. */
export const isFor = ({ thing }: Pick<Try, 'thing'>, wanted: string) => thing.startsWith(wanted) || wanted.startsWith(thing)

/** All tries after news of one. An order belongs to one try: none of those that still look for theirs may find it. */
export function learn<Kept extends Try>(tries: Kept[], id: string, is: Evidence, number?: string, rule = next) {
  const told = tries.find(other => other.id === id)
  return tries.flatMap((known): Kept | [] => {
    const isSame = told && isOwn(known, told.user) && isFor(known, told.thing)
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

/** The order of a payment whose answer was lost, among those that could be it. The latest try chooses first. */
export const findOrder = ({ before = [] }: Pick<Try, 'before'>, orders: ListedOrder[]) =>
  orders.find(({ number, isPaid }) => isPaid && !before.includes(number))

export const isOwn = ({ user }: Try, own?: string) => user === own

/** What can be asked for. */
export const isOpen = ({ stage }: Pick<Try, 'stage'>) => !['calling', 'paid'].includes(stage)
/** An answer counts for a try that stands as it did when it was asked for. Beside a payment app's newer word, only "paid" does. */
export const isAskedFor = (now?: Pick<Try, 'stage'>, asked?: Pick<Try, 'stage'>, isPaid = false) =>
  Boolean(asked && now && isOpen(now) && (isPaid || now.stage === asked.stage))

/** The user has paid, as the order says, or the payment app: a lost call to one ends its try. */
export const isTaken = ({ stage, way }: Pick<Try, 'stage' | 'way'>) => stage === 'paid' || (stage === 'unanswered' && way === 'app')

/** Only what waits in a payment app can be given up: a lost call may still come. */
export const canGiveUp = ({ stage }: Try) => stage === 'opened'

/** The payment that is wanted now: how, and for which order, if that exists before. */
export type Wanted = Pick<Try, 'way' | 'number'>

/** The balance pays the same order only once. */
const isHarmless = ({ accepted, number, way }: Try, wanted: Wanted) =>
  accepted || (number && number === wanted.number && way === 'balance' && wanted.way === 'balance')
/** The tries that could make another payment a second one. */
export const doubtful = <Kept extends Try>(tries: Kept[], wanted: Wanted) => tries.filter(known => !isHarmless(known, wanted))

/**
 * What a tap on "pay" leads to, after the user's earlier tries for the same thing were asked for. One tap at a time: others
 * meanwhile don't count, nor does one that still waits when a success is told. What it decides is written down at once.
 */
export function mayPay(tries: Try[], wanted: Wanted) {
  if (tries.some(({ stage }) => stage === 'paid')) return 'tell'
  if (tries.some(({ stage }) => stage === 'calling')) return 'busy'
  const open = doubtful(tries, wanted)
  // Who was in a payment app knows whether they paid. What a lost call does, nobody knows.
  if (open.some(({ stage, patience }) => stage !== 'opened' && patience)) return 'wait'
  return open.length ? 'ask' : 'pay'
}
