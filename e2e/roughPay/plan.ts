import { habits } from '../../sandbox/habits.ts'
import { randomOf } from '../../sandbox/random.ts'
import { roads } from './roads.ts'

/** What goes wrong in a run, and what its resident does. Times are in ms. */
export function planOf(seed: number, only?: string) {
  const random = randomOf(seed, 'plan')
  const names = Object.keys(roads)
  const name = only ?? names[seed % names.length]
  const online = Boolean(roads[name].onlineOnly) || random.chance(0.5)
  const calls = random.pick([0, 1, 1, 2, 2, 3])
  const later = randomOf(seed, 'later')
  const { isLate } = roads[name]
  const ways = randomOf(seed, 'habits')
  const lists = randomOf(seed, 'lists')
  const plan = {
    name,
    /** Those that this service hasn't. */
    habits: new Set(habits.filter(() => ways.chance(0.5))),
    method: online ? random.pick(['微信支付', '支付宝支付']) : '余额支付',
    /** How many calls go wrong. */
    calls,
    /** How many files of the app don't load. */
    files: random.pick([0, 0, 0, 1, 2]),
    /** The service forgets an order that was left unpaid. */
    forgets: random.chance(0.3),
    /** The service does what it is asked, and its answers take 5 to 15 s. */
    drags: randomOf(seed, 'drags').chance(0.25),
    /** How long every call fails, from the first fault on. */
    outage: calls && random.chance(0.25) ? random.from(1500, 8000) : 0,
    /** How long one list is refused alone. */
    listOutage: lists.chance(0.4) ? lists.from(3000, 15000) : 0,
    doubleTaps: random.chance(0.5),
    /** After so many taps, and so long. */
    reload: random.chance(0.3) ? { after: random.pick([1, 2, 2, 3, 3, 4, 5]), wait: random.from(0, 900) } : undefined,
    leave: random.chance(0.2) ? { after: random.pick([2, 2, 3, 3, 4]), wait: random.from(0, 2500) } : undefined,
    /** What is done in the payment app, try by try; then it is paid. */
    app: random.pick<('close' | 'cancel' | 'outside')[]>([[], [], [], ['close'], ['close'], ['cancel'], ['outside'], ['outside'], ['close', 'cancel']]),
    outsideWait: random.from(-1500, 2500),
    /** How long the resident looks at a cashier that only waits. */
    patience: random.pick([4000, 8000, 15000]),
    /** How long they stay in a payment app. */
    stay: random.pick([0, 0, random.from(5, 20), random.from(60, 400)]) * 60000,
    /** How late its provider tells the service. */
    late: random.chance(0.5) ? random.from(500, 20000) : 0,
    /** Taps whatever the app still offers, whatever the payment app has said. */
    trusts: random.chance(0.5),
    /** Does something else while the app waits for nothing. */
    dozes: random.chance(0.7),
    /** The phone has closed the app, and its page is opened anew. */
    closes: isLate && later.chance(0.4) ? { after: later.pick([2, 3, 4, 5, 6, 7]), wait: later.from(0, 3000) } : undefined,
  }
  return isLate ? { ...plan, late: later.chance(0.6) ? later.from(500, 120000) : 0 } : plan
}

export type Plan = ReturnType<typeof planOf>
