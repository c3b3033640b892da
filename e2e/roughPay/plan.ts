import { guarantees } from '../../sandbox/guarantees.ts'
import { randomOf } from '../../sandbox/random.ts'
import { scenarios } from './scenarios.ts'

/** Decides what goes wrong in a run, and how the resident behaves. Times are in ms. */
export function planOf(seed: number, only?: string) {
  const random = randomOf(seed, 'plan')
  const names = Object.keys(scenarios)
  const name = only ?? names[seed % names.length]
  const online = Boolean(scenarios[name].onlineOnly) || random.chance(0.5)
  const calls = random.pick([0, 1, 1, 2, 2, 3])
  const later = randomOf(seed, 'later')
  const { isLate } = scenarios[name]
  const ways = randomOf(seed, 'habits')
  const lists = randomOf(seed, 'lists')
  const plan = {
    name,
    /** These guarantees of the sandbox are switched off in this run. */
    missingGuarantees: new Set(guarantees.filter(() => ways.chance(0.5))),
    method: online ? random.pick(['微信支付', '支付宝支付']) : '余额支付',
    /** The number of calls that go wrong. */
    calls,
    /** The number of the app's files that don't load. */
    files: random.pick([0, 0, 0, 1, 2]),
    /** After weeks the server deletes an unpaid order. */
    forgets: random.chance(0.3),
    /** The server carries out calls at once, but answers only after 5 to 15 s. */
    answersSlowly: randomOf(seed, 'drags').chance(0.25),
    /** After the first trouble, all calls fail for this long. */
    outage: calls && random.chance(0.25) ? random.between(1500, 8000) : 0,
    /** A single list is refused for this long. */
    listOutage: lists.chance(0.4) ? lists.between(3000, 15000) : 0,
    doubleTaps: random.chance(0.5),
    /** The page is reloaded after this many taps, with this delay. */
    reload: random.chance(0.3) ? { after: random.pick([1, 2, 2, 3, 3, 4, 5]), wait: random.between(0, 900) } : undefined,
    leave: random.chance(0.2) ? { after: random.pick([2, 2, 3, 3, 4]), wait: random.between(0, 2500) } : undefined,
    /** The resident's actions in the payment app, one for each try. After these tries the resident pays. */
    app: random.pick<('close' | 'cancel' | 'outside')[]>([
      [], [], [], ['close'], ['close'], ['cancel'], ['outside'], ['outside'], ['close', 'cancel'],
    ]),
    outsideWait: random.between(-1500, 2500),
    /** If the cashier only shows that it is waiting, the resident leaves it after this time. */
    patience: random.pick([4000, 8000, 15000]),
    /** The time that the resident stays in a payment app. */
    stay: random.pick([0, 0, random.between(5, 20), random.between(60, 400)]) * 60000,
    /** The time after which the provider reports the payment to the server. */
    late: random.chance(0.5) ? random.between(500, 20000) : 0,
    /** The resident believes our app, not the payment app. So they pay again if our app offers it. */
    trustsApp: random.chance(0.5),
    /** The resident does something else while the app is waiting: the phone's clock moves forward. */
    doesOtherThings: random.chance(0.7),
    /** The phone closes the app, and the resident opens its page again. */
    closes: isLate && later.chance(0.4) ? { after: later.pick([2, 3, 4, 5, 6, 7]), wait: later.between(0, 3000) } : undefined,
  }
  return isLate ? { ...plan, late: later.chance(0.6) ? later.between(500, 120000) : 0 } : plan
}

export type Plan = ReturnType<typeof planOf>
