/** Tests the rules with every possible sequence of events between a server, a provider, a phone and a user. */
import { expect, test } from 'vitest'
import * as appRules from './rules'
import type { Evidence, Try } from './rules'

const { isResultUnknown, updateTry } = appRules
const hour = 3600 * 1000
/** The app's rules, and the limits of the search. A test replaces one of them to see whether the search finds the fault. */
interface Rules extends Omit<typeof appRules, 'addTry' | 'isTryOfUser'> {
  addTry: (tries: Try[], details: Omit<Try, 'stage' | 'patience'>) => Try[]
  isTryOfUser: (known: Try, user: string) => boolean
  /** How many taps on "pay" the app handles at the same time. */
  tapsAtOnce: number
  /** How many tries the search makes at most. */
  tries: number
  /** A tap still counts after the user has read that an earlier try has succeeded. */
  isTapKept?: boolean
  /** The server cancels payments without closing them at the provider, so the user can still pay there. */
  isProviderLeftOut?: boolean
  /** Only events without trouble happen, so nothing may hold the user up. */
  isCalm?: boolean
  /**
   * The user pays from the balance, and the server acts on a lost call before the app has made all its queries. Then nobody is charged
   * twice, even if they choose to pay again.
   */
  isPrompt?: boolean
  /** The user makes the second try this many ms after the first. */
  timeBetween?: number
}
const addTry: Rules['addTry'] = (tries, facts) => appRules.addTry(tries, facts, 1)
const applyEvidence: Rules['applyEvidence'] = (...news) =>
  appRules.applyEvidence(...news).map(({ doubled: _, ...known }) => known as typeof news[0][0])
const rules: Rules = { ...appRules, addTry, applyEvidence, tapsAtOnce: 1, tries: 2 }

interface Kind {
  /** "once": the order exists before the first try. "anew": each try first makes an order. Missing: the payment itself makes the order. */
  ordered?: 'once' | 'anew'
  /** The server can cancel an order that nobody has paid. */
  isCancellable?: true
}
const kinds: Record<string, Kind> = {
  'an order that exists before its payment': { ordered: 'once' },
  'an order that exists before its payment, which can be cancelled': { ordered: 'once', isCancellable: true },
  'an order that each try creates before the payment': { ordered: 'anew' },
  'an order that is created by its payment, which can be cancelled': { isCancellable: true },
  'an order that is created by its payment, which can\'t be cancelled': {},
}

interface Order {
  number: string
  isPaid: boolean
  isClosed: boolean
  /** How often the payment app shows this order, ready to be paid. */
  sheets: number
  /** The user has paid in the payment app, and the server doesn't know this yet. */
  isTaken: boolean
  /** The payment app has reported this payment. */
  isReported?: true
  /** The server has deleted the order. */
  isForgotten?: true
  /** The user has read that the order is paid. */
  isTold?: true
}
/** What the server knew when a query reached it, and the tries that the app asked about. */
interface Query { orders: Order[], asked: Pick<Try, 'id' | 'stage'>[] }
interface World {
  /** "A" or "B", who share the phone. Only A's payments are followed. */
  user: string
  /** Whether the page with the payment is open. */
  isShown: boolean
  /** The taps on "pay" that the app hasn't handled yet. */
  taps: { way: Try['way'], question: Query }[]
  /** The page's own query, which has no answer yet. */
  question?: Query
  /** What `mayPay` decided last. */
  verdict: string
  /** The user has read of a success. Another tap then means that they want a second thing. */
  isContent: boolean
  /** How many tries there have been. */
  count: number
  /** How many of them began more than an hour ago. */
  lateCount: number
  /** How often the user's money was taken, and how often they agreed to that. */
  charges: number
  allowed: number
  /** What the phone has stored. */
  tries: Try[]
  /** The calls that may still reach the server. After the connection has broken, `isAlive` is false. */
  calls: { id: string, way: Try['way'], isAlive: boolean, number?: string }[]
  orders: Order[]
  /** The app has reported an unpaid order as paid, or the same order twice. */
  isWrong?: boolean
}
const newOrder = (number: number): Order => ({ number: String(number), isPaid: false, isClosed: false, sheets: 0, isTaken: false })

type Event = [what: string, go: () => World, isTrouble?: boolean]

function* events(state: World, kind: Kind, rules: Rules): Generator<Event> {
  const { tries, calls, orders, user, isShown, taps, verdict, isContent } = state
  const isHere = isShown && user === 'A'
  const change = (act: (world: World) => void) => () => {
    const world: World = JSON.parse(JSON.stringify(state))
    act(world)
    return world
  }
  function addEvidence(world: World, id: string, is: Evidence, number?: string) {
    world.tries = rules.applyEvidence(world.tries, id, is, number, rules.updateTry)
    if (is === 'paid') world.verdict = ''
  }
  const listOwn = (world: World) => world.tries.filter(known => rules.isTryOfUser(known, world.user))

  const createQuery = (): Query => ({
    // The server shows users only their own orders.
    orders: user === 'A' ? orders.filter(({ isForgotten }) => !isForgotten) : [],
    asked: listOwn(state).filter(isResultUnknown).map(({ id, stage }) => ({ id, stage })),
  })

  /** Before a new payment (`isPaying`) the app tries to cancel the earlier payment. */
  function applyAnswer(world: World, question: Query, how?: 'silence' | 'half', isPaying = false) {
    for (const { id } of listOwn(world)) {
      const known = world.tries.find(known => known.id === id)!
      const { number = known.before && rules.findOrder(known, question.orders)?.number } = known
      const order = question.orders.find(order => order.number === number)
      if (!rules.isAnswerCurrent(known, question.asked.find(asked => asked.id === id), order?.isPaid)) continue
      if (how === 'silence') {
        addEvidence(world, id, 'silence')
        continue
      }
      const now = world.orders.find(order => order.number === number)
      const isUnpaid = order && now && !order.isPaid && !now.isPaid && !now.isClosed && (!now.isTaken || rules.isProviderLeftOut)
      const isCancelled = isPaying && kind.isCancellable && isUnpaid && rules.canCancel(known)
      if (isCancelled) {
        if (!rules.isProviderLeftOut) now.sheets = 0
        now.isClosed = !kind.ordered
      }
      const evidence = rules.evidenceFromQuery(known, {
        status: order && (order.isPaid ? 'paid' : order.isClosed ? 'closed' : 'open'),
        cancellation: isCancelled ? (how === 'half' ? 'unanswered' : 'cancelled') : undefined,
        age: Number(id) > world.lateCount ? 0 : rules.timeBetween!,
      })
      addEvidence(world, id, evidence, order?.isPaid ? number : undefined)
    }
  }

  function decide(world: World, how?: 'silence' | 'half') {
    const { way, question } = world.taps.shift()!
    applyAnswer(world, question, how, true)
    const number = kind.ordered && String(kind.ordered === 'once' ? 1 : world.count + 1)
    world.verdict = rules.mayPay(listOwn(world), { way, number })
    const needsList = !kind.ordered && way === 'balance'
    if (world.verdict !== 'pay' || (needsList && how === 'silence')) return
    const id = String(++world.count)
    const before = needsList ? question.orders.map(({ number }) => number) : undefined
    if (kind.ordered === 'anew') world.orders.push(newOrder(world.count))
    world.tries = rules.addTry(world.tries, { id, user, thing: '', amount: 26.5, way, number, before })
    Object.assign(world, { verdict: '', calls: [...world.calls, { id, way, isAlive: true, number }] })
  }

  const isReportPending = orders.some(({ isTaken }) => isTaken)
  const isTooEarly = rules.timeBetween && state.count === 1 && !state.lateCount
  if (isHere && taps.length < rules.tapsAtOnce && state.count < rules.tries && !(kind.ordered && isContent) && !isTooEarly) {
    for (const way of rules.isPrompt ? ['balance'] as const : ['balance', 'app'] as const) {
      // If the user pays again after reading "paid", they want a second thing, so one more charge is allowed.
      const allowed = state.allowed + Number(isContent)
      const tapped = { taps: [...taps, { way, question: createQuery() }], verdict: '', isContent: false, allowed }
      yield [`taps "pay" by ${way}`, change(world => Object.assign(world, tapped)), isReportPending || calls.some(({ isAlive }) => isAlive)]
      if (verdict !== 'ask') continue
      yield [`is warned, and chooses to pay again by ${way}`, change((world) => {
        Object.assign(world, tapped, { allowed: allowed + Number(!rules.isPrompt) })
        listOwn(world).forEach(({ id }) => addEvidence(world, id, 'accepted'))
      })]
    }
  }
  if (taps.length) {
    yield ['the app has looked up earlier tries, and decides', change(world => decide(world)), isReportPending]
    if (tries.length) {
      yield ['the app gets no answer, and decides', change(world => decide(world, 'silence')), true]
      yield ['the app decides without knowing that an earlier payment was cancelled', change(world => decide(world, 'half')), true]
    }
  }
  if (state.question) {
    const end = (how?: 'silence') => change((world) => {
      applyAnswer(world, state.question!, how)
      delete world.question
    })
    yield ['the page gets the answer', end()]
    yield ['the page gets no answer', end('silence'), true]
  } else if (isShown && tries.length) yield ['the page sends a query', change(world => (world.question = createQuery()))]

  function act(world: World, way: Try['way'], number?: string) {
    const order = world.orders.find(order => order.number === number) ?? newOrder(world.orders.length + 1)
    if (order.isPaid || order.isClosed || order.isForgotten) return undefined
    if (!kind.ordered) world.orders.push(order)
    order.isPaid = way === 'balance'
    world.charges += Number(order.isPaid)
    return order
  }
  for (const [place, { id, way, isAlive, number }] of calls.entries()) {
    const end = (acts: boolean, evidence?: Evidence | 'answer') => change((world) => {
      const order = acts ? act(world, way, number) : undefined
      world.calls.splice(place, 1)
      if (evidence !== 'answer') return void (evidence && addEvidence(world, id, evidence))
      const opens = order && way === 'app' && isHere
      if (opens) order.sheets++
      addEvidence(world, id, !order ? 'refused' : order.isPaid ? 'paid' : opens ? 'opening' : 'unanswered', order?.number)
    })
    if (isAlive) {
      yield [`try ${id}: the server acts and answers`, end(true, 'answer')]
      yield [`try ${id}: the server refuses`, end(false, 'refused')]
      yield [`try ${id}: the server acts, its answer is lost`, end(true, 'unanswered'), true]
      yield [`try ${id}: the server acts, and answers with an error`, end(true, 'refused'), true]
      yield [`try ${id}: the connection breaks`, change((world) => {
        world.calls[place].isAlive = false
        addEvidence(world, id, 'unanswered')
      }), true]
    } else if (!rules.isPrompt || tries.find(known => known.id === id)?.patience) {
      yield [`try ${id}: the server acts only now`, end(true), true]
    }
  }

  // The server deletes orders only after weeks. By then all calls have ended, and the app has asked the server about each refused payment.
  const isLater = !tries.some(({ stage }) => ['calling', 'refused'].includes(stage))
  // After three days, the app takes a deleted order for unpaid. That is accepted, so the search deletes none if it waits that long.
  const mayDelete = isLater && (rules.timeBetween ?? 0) < 72 * hour
  for (const [place, { number, isPaid, isClosed, sheets, isTaken, isForgotten }] of orders.entries()) {
    const set = (fields: Partial<Order>) => change(world => Object.assign(world.orders[place], fields))
    if (sheets) {
      yield [`pays order ${number} in the payment app`, change((world) => {
        Object.assign(world.orders[place], { sheets: sheets - 1, isTaken: true })
        world.charges++
      }), taps.length > 0]
      for (const { id } of tries.filter(known => known.number === number && known.way === 'app')) {
        yield [`pays order ${number}, and the payment app reports it`, change((world) => {
          Object.assign(world.orders[place], { sheets: sheets - 1, isTaken: true, isReported: true })
          world.charges++
          addEvidence(world, id, 'taken')
        }), true]
      }
    }
    if (isTaken) yield [`the provider reports that order ${number} is paid`, set({ isTaken: false, isPaid: true, isClosed: false })]
    if (!isPaid && !isClosed && !isTaken) yield [`order ${number} is closed elsewhere`, set({ isClosed: true, sheets: 0 }), true]
    if (!isForgotten && mayDelete && tries.some(known => known.number === number)) {
      yield [`the server deletes order ${number}`, set({ isForgotten: true }), true]
    }
  }

  // Within an hour, calls arrive or are lost, the user pays or doesn't, and the provider reports most payments.
  const isQuiet = !taps.length && !state.question && !calls.some(({ isAlive }) => isAlive)
  if (isTooEarly && isQuiet && orders.every(({ isTaken, isReported }) => !isTaken || isReported)) {
    yield ['an hour passes', change(world => Object.assign(world, {
      lateCount: 1, verdict: '', calls: [], orders: world.orders.map(order => ({ ...order, sheets: 0 })),
    }))]
  }

  const paid = isHere && tries.find(({ stage }) => stage === 'paid')
  if (paid) {
    yield [`reads that order ${paid.number} is paid`, change((world) => {
      const order = world.orders.find(({ number }) => number === paid.number)
      world.isWrong = !order?.isPaid || order.isTold
      if (order) order.isTold = true
      world.isContent = true
      if (!rules.isTapKept) world.taps = []
      addEvidence(world, paid.id, 'told', paid.number)
    })]
    yield ['the success page doesn\'t load', change(world => addEvidence(world, paid.id, 'silence')), true]
  }
  if (rules.timeBetween) return
  const anew = { isShown: true, taps: [], question: undefined, verdict: '' }
  const turn = (fields: Partial<World>) => change(world => Object.assign(world, anew, fields))
  yield ['closes the app and starts it again', change((world) => {
    calls.filter(({ isAlive }) => isAlive).forEach(({ id }) => addEvidence(world, id, 'unanswered'))
    Object.assign(world, anew, { calls: calls.map(call => ({ ...call, isAlive: false })) })
  }), true]
  yield [isShown ? 'leaves the page' : 'comes back', turn({ isShown: !isShown }), true]
  yield [user === 'A' ? 'user B signs in' : 'user A signs in', turn({ user: user === 'A' ? 'B' : 'A' }), true]
  if (user === 'B') {
    yield ['user B pays for the same thing', change((world) => {
      world.tries = rules.addTry(world.tries, { id: 'B', user, thing: '', amount: 26.5, way: 'balance' })
      addEvidence(world, 'B', 'told', 'B')
    }), true]
  }
}

const quietEvents = ['user A signs in', 'comes back', 'the provider reports', 'the page sends', 'the page gets the answer', 'reads that']
function settle(state: World, kind: Kind, rules: Rules) {
  for (let before = ''; before !== JSON.stringify(state);) {
    before = JSON.stringify(state)
    for (const name of quietEvents) state = [...events(state, kind, rules)].find(([what]) => what.startsWith(name))?.[1]() ?? state
  }
  return state
}

function brokenPromise(state: World, kind: Kind, rules: Rules) {
  const { charges, allowed, isWrong, orders, tries, user, verdict, lateCount } = state
  if (charges > allowed) return 'charged twice without a warning'
  if (isWrong) return 'reported as paid twice, or without the server\'s confirmation'
  const isUntold = ({ isPaid, isTaken, isTold, isForgotten }: Order) => (isPaid || isTaken) && !isTold && !isForgotten
  if (orders.some(isUntold) && settle(state, kind, rules).orders.some(isUntold)) return 'a payment is never reported'
  // Even if no call and no query gets an answer, the user must be able to pay for another order later.
  const update = (is: Evidence, isChanged: (known: Try) => boolean) => (known: Try) =>
    isChanged(known) ? rules.updateTry(known, is) ?? [] : known
  const later = tries.flatMap(update('unanswered', ({ stage }) => stage === 'calling')).flatMap(update('silence', () => true))
  const isBlocked = (way: Try['way']) => ['busy', 'wait'].includes(rules.mayPay(later, { way, number: 'another' }))
  if (isBlocked('balance') || isBlocked('app')) return 'blocked for ever'
  if (user === 'B' && tries.some(known => rules.isTryOfUser(known, user))) return 'sees another user\'s payment'
  if (!rules.isCalm || orders.some(({ isTaken }) => isTaken)) return undefined
  // After an hour, an unpaid order isn't mentioned before another one.
  const isOther = kind.ordered !== 'once' && lateCount
  const isFair = !kind.isCancellable && !isOther && tries.some(({ stage }) => stage === 'opened')
  return verdict === 'wait' || (verdict === 'ask' && !isFair) ? `held up without any trouble: ${verdict}` : undefined
}

function explore(kind: Kind, change: Partial<Rules> = {}) {
  const world = { ...rules, ...change }
  const first = JSON.stringify({
    user: 'A', isShown: true, taps: [], verdict: '', isContent: false, count: 0, lateCount: 0, charges: 0, allowed: 1,
    tries: [], calls: [], orders: kind.ordered === 'once' ? [newOrder(1)] : [],
  } satisfies World)
  const ways = new Map<string, [from: string, what: string] | undefined>([[first, undefined]])
  function pathTo(key: string): string[] {
    const [from, what] = ways.get(key) ?? []
    return from && what ? [...pathTo(from), what] : []
  }
  for (let layer = [first], following: string[]; layer.length; layer = following) {
    following = []
    for (const from of layer) {
      for (const [what, go, isTrouble] of events(JSON.parse(from), kind, world)) {
        if (world.isCalm && isTrouble) continue
        const state = go()
        const key = JSON.stringify(state)
        if (ways.has(key)) continue
        ways.set(key, [from, what])
        const broken = brokenPromise(state, kind, world)
        if (broken) return [broken, ...pathTo(key)]
        following.push(key)
      }
    }
  }
  return []
}

test.each(Object.entries(kinds))('%s: the user isn\'t charged twice, reads of every payment, and is never blocked', (_name, kind) => {
  expect(explore(kind)).toEqual([])
  if (kind.ordered !== 'anew') expect(explore(kind, { isPrompt: true })).toEqual([])
  expect(explore(kind, { timeBetween: 2 * hour })).toEqual([])
  expect(explore(kind, { timeBetween: 80 * hour })).toEqual([])
  expect(explore(kind, { timeBetween: 2 * hour, isCalm: true })).toEqual([])
  expect(explore(kind, { isCalm: true })).toEqual([])
})

const ends = (stage: Try['stage'], evidence: Evidence): Pick<Rules, 'updateTry'> => ({
  updateTry: (known, is, number) => known.stage === stage && is === evidence ? undefined : updateTry(known, is, number),
})
const {
  'an order that exists before its payment': ordered, 'an order that each try creates before the payment': anew,
  'an order that is created by its payment, which can be cancelled': byPaying,
} = kinds
const takesFor = (wrong: Evidence, right: Evidence): Pick<Rules, 'updateTry'> => ({
  updateTry: (known, is, number) => updateTry(known, is === wrong ? right : is, number),
})
test.each<[string, Kind, Partial<Rules>]>([
  ['an order that isn\'t in the list counts as unpaid', byPaying, ends('unanswered', 'nothing')],
  ['the answer "unpaid" ends a try although the payment app was opened', ordered, ends('opened', 'nothing')],
  ['a refused try is over at once', byPaying, ends('calling', 'refused')],
  ['a refusal is treated like a lost answer', byPaying, {
    isCalm: true, updateTry: (known, is, number) => updateTry(known, is === 'refused' ? 'unanswered' : is, number),
  }],
  ['the try is deleted although the success page doesn\'t load', byPaying, ends('paid', 'silence')],
  ['only the latest try for each thing is stored', byPaying, { addTry: (...facts) => addTry(...facts).slice(0, 1) }],
  ['any new order in the list counts as the lost one, and can be cancelled', byPaying, {
    canCancel: () => true, findOrder: ({ before = [] }, orders) => orders.find(({ number }) => !before.includes(number)),
  }],
  ['the earliest try takes the first new order in the list', byPaying, { addTry: (tries, facts) => [...tries, ...addTry([], facts)] }],
  ['two taps on "pay" are handled at the same time', byPaying, { tapsAtOnce: 2 }],
  ['a tap still counts after the user has read of a success', byPaying, { isTapKept: true }],
  ['an answer counts although the try has changed since the query', byPaying, { isAnswerCurrent: known => isResultUnknown(known as Try) }],
  ['the app also queries the tries of other users', byPaying, { isTryOfUser: () => true }],
  ['queries without an answer aren\'t counted', byPaying, {
    updateTry: (known, is, number) => is === 'silence' ? known : updateTry(known, is, number),
  }],
  ['the server cancels a payment without closing it at the provider', byPaying, { isProviderLeftOut: true }],
  ['an early answer "unpaid" ends a try for other orders', anew, takesFor('nothing', 'unpaidForAnHour')],
  ['no answer counts as "unpaid"', anew, takesFor('silence', 'unpaidForAnHour')],
  ['an order that the server doesn\'t find counts as unpaid', anew, {
    timeBetween: 2 * hour, ...takesFor('nothingForAnHour', 'unpaidForAnHour'),
  }],
  ['a payment that the payment app has reported ends like others', anew, {
    timeBetween: 2 * hour, mayPay: (tries, wanted) => appRules.mayPay(tries.map(known => ({ ...known, way: 'balance' })), wanted),
  }],
])('the search finds a broken promise if a rule is wrong: %s', (_name, kind, change) => {
  expect(explore(kind, change)).not.toEqual([])
})
