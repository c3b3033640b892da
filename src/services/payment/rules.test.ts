/**
 * Tests the rules with every possible sequence of events between a server, a provider, a phone and a user. There is no clock here: only
 * the order of the events matters.
 */
import { expect, test } from 'vitest'
import * as own from './rules'
import type { Evidence, Try } from './rules'

const { isOpen, updateTry } = own
/** The rules to test, and the limits of the search. A test can replace a rule to show that it is needed. */
interface Rules extends Omit<typeof own, 'addTry' | 'isTryOfUser'> {
  addTry: (tries: Try[], own: Omit<Try, 'stage' | 'patience'>) => Try[]
  isTryOfUser: (known: Try, user: string) => boolean
  tapsAtOnce: number
  tries: number
  isTapKept?: boolean
  /** The server cancels payments without closing them at the provider, so the user can still pay there. */
  isProviderLeftOut?: boolean
  /** Only events without trouble happen. */
  isCalm?: boolean
  /** The server carries out calls while the user is still waiting. Then even a warned user must not be charged twice. */
  isPrompt?: boolean
}
const addTry: Rules['addTry'] = (tries, facts) => own.addTry(tries, facts, 1)
/** Removes `doubled`, which doesn't matter here. Without it there are fewer states to search. */
const applyEvidence: Rules['applyEvidence'] = (...news) =>
  own.applyEvidence(...news).map(({ doubled: _, ...known }) => known as typeof news[0][0])
const rules: Rules = { ...own, addTry, applyEvidence, tapsAtOnce: 1, tries: 2 }

/**
 * A kind of payment. `ordered` is "once" if one order exists before it is paid, and "anew" if each try creates another order. `givesUp`
 * means that an open payment can be cancelled.
 */
interface Kind { ordered?: 'once' | 'anew', givesUp?: true }
const kinds: Record<string, Kind> = {
  'an order that exists before': { ordered: 'once' },
  'the same, when its payment can be given up': { ordered: 'once', givesUp: true },
  'an order that each try makes anew before it is paid': { ordered: 'anew' },
  'an order that comes with its payment': { givesUp: true },
  'the same, when its payment can\'t be given up': {},
}

interface Order { number: string, isPaid: boolean, isClosed: boolean, sheets: number, isTaken: boolean, isForgotten?: true, isTold?: true }
interface Question { orders: Order[], asked: Pick<Try, 'id' | 'stage'>[] }
interface World {
  user: string
  isShown: boolean
  taps: { way: Try['way'], question: Question }[]
  question?: Question
  verdict: string
  /** The user has read that the thing is paid, and wants nothing more. */
  isContent: boolean
  count: number
  charges: number
  allowed: number
  tries: Try[]
  calls: { id: string, way: Try['way'], isAlive: boolean, number?: string }[]
  orders: Order[]
  isWrong?: boolean
}
const newOrder = (number: number): Order => ({ number: String(number), isPaid: false, isClosed: false, sheets: 0, isTaken: false })

type Event = [what: string, go: () => World, isTrouble?: boolean]

/** Returns all events that can happen next. */
function* events(state: World, kind: Kind, rules: Rules): Generator<Event> {
  const { tries, calls, orders, user, isShown, taps, verdict, isContent } = state
  const isHere = isShown && user === 'A'
  const change = (act: (world: World) => void) => () => {
    const world: World = JSON.parse(JSON.stringify(state))
    act(world)
    return world
  }
  function hear(world: World, id: string, is: Evidence, number?: string) {
    world.tries = rules.applyEvidence(world.tries, id, is, number, rules.updateTry)
    if (is === 'paid') world.verdict = ''
  }
  const mine = (world: World) => world.tries.filter(known => rules.isTryOfUser(known, world.user))

  /** Creates a query about the open tries of the signed-in user. Its answer shows the present state, but may arrive late. */
  const ask = (): Question => ({
    // The server shows users only their own orders. Here all orders belong to user A.
    orders: user === 'A' ? orders.filter(({ isForgotten }) => !isForgotten) : [],
    asked: mine(state).filter(isOpen).map(({ id, stage }) => ({ id, stage })),
  })

  /** Applies the answer to a query. Before a new payment (`isPaying`) the earlier payment is cancelled if that is possible. */
  function hearAnswer(world: World, question: Question, how?: 'silence' | 'half', isPaying = false) {
    for (const { id } of mine(world)) {
      const known = world.tries.find(known => known.id === id)!
      const { number = known.before && rules.findOrder(known, question.orders)?.number } = known
      const order = question.orders.find(order => order.number === number)
      if (!rules.isAnswerCurrent(known, question.asked.find(asked => asked.id === id), order?.isPaid)) continue
      const now = world.orders.find(order => order.number === number)
      const isUnpaid = order && now && !order.isPaid && !now.isPaid && !now.isClosed && (!now.isTaken || rules.isProviderLeftOut)
      if (how === 'silence') hear(world, id, 'silence')
      else if (isPaying && kind.givesUp && isUnpaid && rules.canCancel(known)) {
        if (!rules.isProviderLeftOut) now.sheets = 0
        now.isClosed = !kind.ordered
        hear(world, id, how === 'half' ? 'silence' : 'closed')
      } else hear(world, id, order?.isPaid ? 'paid' : order?.isClosed ? 'closed' : 'nothing', order?.isPaid ? number : undefined)
    }
  }

  function decide(world: World, how?: 'silence' | 'half') {
    const { way, question } = world.taps.shift()!
    hearAnswer(world, question, how, true)
    const number = kind.ordered && String(kind.ordered === 'once' ? 1 : world.count + 1)
    world.verdict = rules.mayPay(mine(world), { way, number })
    const needsList = !kind.ordered && way === 'balance'
    if (world.verdict !== 'pay' || (needsList && how === 'silence')) return
    const id = String(++world.count)
    const before = needsList ? question.orders.map(({ number }) => number) : undefined
    if (kind.ordered === 'anew') world.orders.push(newOrder(world.count))
    world.tries = rules.addTry(world.tries, { id, user, thing: '', amount: 26.5, way, number, before })
    Object.assign(world, { verdict: '', calls: [...world.calls, { id, way, isAlive: true, number }] })
  }

  const isWordOnItsWay = orders.some(({ isTaken }) => isTaken)
  if (isHere && taps.length < rules.tapsAtOnce && state.count < rules.tries && !(kind.ordered && isContent)) {
    for (const way of rules.isPrompt ? ['balance'] as const : ['balance', 'app'] as const) {
      // If the user has read that the thing is paid and pays again, they want a second one. So one more charge is allowed.
      const allowed = state.allowed + Number(isContent)
      const tapped = { taps: [...taps, { way, question: ask() }], verdict: '', isContent: false, allowed }
      yield [`taps "pay" by ${way}`, change(world => Object.assign(world, tapped)), isWordOnItsWay || calls.some(({ isAlive }) => isAlive)]
      if (verdict !== 'ask') continue
      yield [`is warned, and chooses to pay again by ${way}`, change((world) => {
        Object.assign(world, tapped, { allowed: allowed + Number(!rules.isPrompt) })
        mine(world).forEach(({ id }) => hear(world, id, 'accepted'))
      })]
    }
  }
  if (taps.length) {
    yield ['the app has looked up earlier tries, and decides', change(world => decide(world)), isWordOnItsWay]
    if (tries.length) {
      yield ['the app gets no answer, and decides', change(world => decide(world, 'silence')), true]
      yield ['the app decides, not knowing that an earlier payment was given up', change(world => decide(world, 'half')), true]
    }
  }
  if (state.question) {
    const end = (how?: 'silence') => change((world) => {
      hearAnswer(world, state.question!, how)
      delete world.question
    })
    yield ['the page gets its answer', end()]
    yield ['nobody answers the page', end('silence'), true]
  } else if (isShown && tries.length) yield ['the page asks', change(world => (world.question = ask()))]

  /** The server carries out a call if the order can still be paid. */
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
      if (evidence !== 'answer') return void (evidence && hear(world, id, evidence))
      const opens = order && way === 'app' && isHere
      if (opens) order.sheets++
      hear(world, id, !order ? 'refused' : order.isPaid ? 'paid' : opens ? 'opening' : 'unanswered', order?.number)
    })
    if (isAlive) {
      yield [`try ${id}: the service acts and answers`, end(true, 'answer')]
      yield [`try ${id}: the service refuses`, end(false, 'refused')]
      yield [`try ${id}: the service acts, its answer is lost`, end(true, 'unanswered'), true]
      yield [`try ${id}: the service acts, and answers with an error`, end(true, 'refused'), true]
      yield [`try ${id}: the connection breaks`, change((world) => {
        world.calls[place].isAlive = false
        hear(world, id, 'unanswered')
      }), true]
    } else if (!rules.isPrompt || tries.find(known => known.id === id)?.patience) {
      yield [`try ${id}: only now the service acts`, end(true), true]
    }
  }

  // The server deletes orders only after weeks. By then no call is running, and the app has queried all refused tries.
  const isLater = !tries.some(({ stage }) => ['calling', 'refused'].includes(stage))
  for (const [place, { number, isPaid, isClosed, sheets, isTaken, isForgotten }] of orders.entries()) {
    const set = (fields: Partial<Order>) => change(world => Object.assign(world.orders[place], fields))
    if (sheets) {
      yield [`pays order ${number} in the payment app`, change((world) => {
        Object.assign(world.orders[place], { sheets: sheets - 1, isTaken: true })
        world.charges++
      }), taps.length > 0]
      for (const { id } of tries.filter(known => known.number === number)) {
        yield [`pays order ${number}, as the payment app tells`, change((world) => {
          Object.assign(world.orders[place], { sheets: sheets - 1, isTaken: true })
          world.charges++
          hear(world, id, 'taken')
        }), true]
      }
    }
    if (isTaken) yield [`the provider tells that order ${number} is paid`, set({ isTaken: false, isPaid: true, isClosed: false })]
    if (!isPaid && !isClosed && !isTaken) yield [`order ${number} is closed elsewhere`, set({ isClosed: true, sheets: 0 }), true]
    if (!isForgotten && isLater && tries.some(known => known.number === number)) {
      yield [`the service forgets order ${number}`, set({ isForgotten: true }), true]
    }
  }

  const paid = isHere && tries.find(({ stage }) => stage === 'paid')
  if (paid) {
    yield [`reads that order ${paid.number} is paid`, change((world) => {
      const order = world.orders.find(({ number }) => number === paid.number)
      world.isWrong = !order?.isPaid || order.isTold
      if (order) order.isTold = true
      world.isContent = true
      if (!rules.isTapKept) world.taps = []
      hear(world, paid.id, 'told', paid.number)
    })]
    yield ['the page of the success doesn\'t load', change(world => hear(world, paid.id, 'silence')), true]
  }
  const anew = { isShown: true, taps: [], question: undefined, verdict: '' }
  const turn = (fields: Partial<World>) => change(world => Object.assign(world, anew, fields))
  yield ['kills the app and starts it anew', change((world) => {
    calls.filter(({ isAlive }) => isAlive).forEach(({ id }) => hear(world, id, 'unanswered'))
    Object.assign(world, anew, { calls: calls.map(call => ({ ...call, isAlive: false })) })
  }), true]
  yield [isShown ? 'leaves the page' : 'comes back', turn({ isShown: !isShown }), true]
  yield [user === 'A' ? 'user B signs in' : 'user A signs in', turn({ user: user === 'A' ? 'B' : 'A' }), true]
  if (user === 'B') {
    yield ['user B pays for the same thing', change((world) => {
      world.tries = rules.addTry(world.tries, { id: 'B', user, thing: '', amount: 26.5, way: 'balance' })
      hear(world, 'B', 'told', 'B')
    }), true]
  }
}

/** The beginnings of the events that still happen when the troubles are over and the user only looks at the page. */
const quietEvents = ['user A signs in', 'comes back', 'the provider tells', 'the page asks', 'the page gets', 'reads that']
function settle(state: World, kind: Kind, rules: Rules) {
  for (let before = ''; before !== JSON.stringify(state);) {
    before = JSON.stringify(state)
    for (const name of quietEvents) state = [...events(state, kind, rules)].find(([what]) => what.startsWith(name))?.[1]() ?? state
  }
  return state
}

function brokenPromise(state: World, kind: Kind, rules: Rules) {
  const { charges, allowed, isWrong, orders, tries, user, verdict } = state
  if (charges > allowed) return 'charged twice without a warning'
  if (isWrong) return 'told "paid" without the service\'s word'
  const isUntold = ({ isPaid, isTaken, isTold, isForgotten }: Order) => (isPaid || isTaken) && !isTold && !isForgotten
  if (orders.some(isUntold) && settle(state, kind, rules).orders.some(isUntold)) return 'a taken payment is never told'
  // Even if all calls time out and no query is answered, the user must be able to pay for something else later.
  const hear = (is: Evidence, isMeant: (known: Try) => boolean) => (known: Try) => isMeant(known) ? rules.updateTry(known, is) ?? [] : known
  const later = tries.flatMap(hear('unanswered', ({ stage }) => stage === 'calling')).flatMap(hear('silence', () => true))
  const isBlocked = (way: Try['way']) => ['busy', 'wait'].includes(rules.mayPay(later, { way, number: 'another' }))
  if (isBlocked('balance') || isBlocked('app')) return 'blocked for ever'
  if (user === 'B' && tries.some(known => rules.isTryOfUser(known, user))) return 'sees another user\'s payment'
  if (!rules.isCalm || orders.some(({ isTaken }) => isTaken)) return undefined
  // Without trouble the app may ask only one question: whether the user has paid in the payment app, if that payment can't be cancelled.
  const isFair = !kind.givesUp && tries.some(({ stage }) => stage === 'opened')
  return verdict === 'wait' || (verdict === 'ask' && !isFair) ? `held up without any trouble: ${verdict}` : undefined
}

/** Searches all states, breadth first. Returns the shortest sequence of events that breaks a promise, or an empty list. */
function explore(kind: Kind, change: Partial<Rules> = {}) {
  const world = { ...rules, ...change }
  const first = JSON.stringify({
    user: 'A', isShown: true, taps: [], verdict: '', isContent: false, count: 0, charges: 0, allowed: 1,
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

test.each(Object.entries(kinds))('%s: nothing is taken twice, nothing stays untold, and nobody is blocked', (_name, kind) => {
  expect(explore(kind)).toEqual([])
  // Orders of the kind "anew" are left out: if queries about the first order fail, the app can only warn before a second one is paid.
  if (kind.ordered !== 'anew') expect(explore(kind, { isPrompt: true })).toEqual([])
  expect(explore(kind, { isCalm: true })).toEqual([])
})

const ends = (stage: Try['stage'], evidence: Evidence): Pick<Rules, 'updateTry'> => ({
  updateTry: (known, is, number) => known.stage === stage && is === evidence ? undefined : updateTry(known, is, number),
})
const { 'an order that exists before': ordered, 'an order that comes with its payment': byPaying } = kinds
test.each<[string, Kind, Partial<Rules>]>([
  ['not in the list means unpaid', byPaying, ends('unanswered', 'nothing')],
  ['unpaid after a payment app was opened means unpaid', ordered, ends('opened', 'nothing')],
  ['a refusal means unpaid', byPaying, ends('calling', 'refused')],
  ['a refusal is treated like a lost answer', byPaying, {
    isCalm: true, updateTry: (known, is, number) => updateTry(known, is === 'refused' ? 'unanswered' : is, number),
  }],
  ['the record goes before the page of the success stands', byPaying, ends('paid', 'silence')],
  ['each thing has one record', byPaying, { addTry: (...facts) => addTry(...facts).slice(0, 1) }],
  ['any new order in the list is the lost one, and can be given up', byPaying, {
    canCancel: () => true, findOrder: ({ before = [] }, orders) => orders.find(({ number }) => !before.includes(number)),
  }],
  ['the earliest try chooses first', byPaying, { addTry: (tries, facts) => [...tries, ...addTry([], facts)] }],
  ['two taps are looked into at once', byPaying, { tapsAtOnce: 2 }],
  ['a tap still counts after a success was told', byPaying, { isTapKept: true }],
  ['an answer counts for a try that has changed since', byPaying, { isAnswerCurrent: known => isOpen(known as Try) }],
  ['whoever is signed in asks', byPaying, { isTryOfUser: () => true }],
  ['silence isn\'t counted', byPaying, { updateTry: (known, is, number) => is === 'silence' ? known : updateTry(known, is, number) }],
  ['the service gives a payment up without closing it at the provider', byPaying, { isProviderLeftOut: true }],
])('without this rule something breaks: %s', (_name, kind, change) => {
  expect(explore(kind, change)).not.toEqual([])
})
