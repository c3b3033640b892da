import { guarantees, type Guarantee } from '../../sandbox/guarantees.ts'
import { randomOf } from '../../sandbox/random.ts'
import { changingScenarios } from './changedOrders.ts'
import { scenarios, type Scenario } from './scenarios.ts'

export const allScenarios: Record<string, Scenario> = { ...scenarios, ...changingScenarios }

/** Chooses what the resident changes after leaving the cashier. All times are in ms. */
function planChange(seed: number, name: string) {
  const { changes, second, ownPage, onlineOnly } = changingScenarios[name]
  const random = randomOf(seed, name)
  const isCalm = random.chance(0.5)
  const plan = {
    method: onlineOnly || random.chance(0.85) ? random.pick(['微信支付', '支付宝支付']) : '余额支付',
    ...isCalm && { calls: 0, missingFiles: 0, outage: 0, listOutage: 0 },
    paymentAppChoices: random.pick<Choice[]>([[], [], [], [], ['outside'], ['close'], ['cancel']]),
    /** This is longer than the run, so the provider reports the payments when `silence` ends. */
    late: 600000,
    paymentAppTime: 0,
    trustsApp: true, closesOrder: false, reload: undefined, leave: undefined, closes: undefined,
    mind: {
      changes: Array.from({ length: random.pick([1, 1, 1, 2, 3]) }, () => random.pick(Object.keys(changes))),
      beginsAnew: random.chance(0.3),
      /** The resident leaves the cashier before they have tried to pay. */
      leavesUnpaid: random.chance(0.15),
      /** After a try to pay, the resident waits this long for a result. */
      patience: random.between(500, 3000),
      /**
       * After the last change, the resident looks at the screen this many times before the provider reports the payments. The report comes
       * earlier if they pay again. This stands for about a minute, and doesn't depend on how busy the machine is.
       */
      silence: random.chance(0.8) ? 40 : random.between(0, 25),
      /** To begin anew, the resident goes back to this page instead of the home page. */
      ownPage: undefined as string | undefined,
      /** What the resident wants besides the first thing. */
      second: undefined as typeof second,
    },
  }
  // In these runs, the resident begins the same thing anew, or a second thing.
  const anew = randomOf(seed, 'begins anew')
  if (!anew.chance(0.35)) return plan
  Object.assign(plan.mind, { beginsAnew: true, changes: [] })
  if (second && anew.chance(0.5)) {
    Object.assign(plan, { method: '微信支付', paymentAppChoices: anew.pick<Choice[]>([['close'], ['close'], []]) })
    Object.assign(plan.mind, { second, silence: 40, changes: second.changes ?? [] })
  } else if (anew.chance(0.8)) {
    plan.mind.ownPage = ownPage
  }
  return plan
}
export type MindPlan = ReturnType<typeof planChange>['mind']
type Choice = 'close' | 'cancel' | 'outside' | 'later' | 'just before'

/** In these runs nothing fails, so the app must find the order again when the resident comes back. */
const planReturn = (seed: number, missingGuarantees: Set<Guarantee>) => ({
  method: randomOf(seed, 'returns').pick(['微信支付', '支付宝支付']),
  missingGuarantees: new Set([...missingGuarantees].filter(name => name !== 'fields')),
  calls: 0, missingFiles: 0, outage: 0, listOutage: 0, paymentAppTime: 0, closes: undefined,
  paymentAppChoices: randomOf(seed, 'pays first').pick<Choice[]>([['later'], ['just before']]),
})

/** All times are in ms. */
export function planOf(seed: number, only?: string) {
  const random = randomOf(seed, 'plan')
  const names = Object.keys(scenarios)
  const changes = randomOf(seed, 'changes')
  const name = only ?? (changes.chance(0.35) ? changes.pick(Object.keys(changingScenarios)) : names[seed % names.length])
  const paysOnline = Boolean(allScenarios[name].onlineOnly) || random.chance(0.5)
  const calls = random.pick([0, 1, 1, 2, 2, 3])
  const { isLate } = allScenarios[name]
  // Each part has its own random numbers, so that editing one part doesn't change the rest of the plan.
  const lateRandom = randomOf(seed, 'later')
  const guaranteeRandom = randomOf(seed, 'habits')
  const listRandom = randomOf(seed, 'lists')
  const plan = {
    name,
    missingGuarantees: new Set(guarantees.filter(() => guaranteeRandom.chance(0.5))),
    method: paysOnline ? random.pick(['微信支付', '支付宝支付']) : '余额支付',
    /** The number of calls that go wrong, besides those in an outage. */
    calls,
    missingFiles: random.pick([0, 0, 0, 1, 2]),
    deletesUnpaidOrder: random.chance(0.3),
    answersSlowly: randomOf(seed, 'drags').chance(0.25),
    /** After each call that has gone wrong, all calls fail for this long. */
    outage: calls && random.chance(0.25) ? random.between(1500, 8000) : 0,
    listOutage: listRandom.chance(0.4) ? listRandom.between(3000, 15000) : 0,
    doubleTaps: random.chance(0.5),
    /** The page is reloaded `wait` ms after tap number `after`. */
    reload: random.chance(0.3) ? { after: random.pick([1, 2, 2, 3, 3, 4, 5]), wait: random.between(0, 900) } : undefined,
    /** The resident presses the back button of the cashier page `wait` ms after tap number `after`. */
    leave: random.chance(0.2) ? { after: random.pick([2, 2, 3, 3, 4]), wait: random.between(0, 2500) } : undefined,
    /**
     * "outside" means that the resident pays while our app is closed, and "later" that they leave, and begin again on the first page.
     * "just before" is like "later", but they pay in the payment app just before they tap the next button of our app.
     */
    paymentAppChoices: random.pick<Choice[]>([
      [], [], [], ['close'], ['close'], ['cancel'], ['outside'], ['outside'], ['close', 'cancel'],
    ]),
    /** For "outside": the time from our app's restart to the payment. A negative time means a payment before the restart. */
    outsideWait: random.between(-1500, 2500),
    /** The resident waits this long for a result on the cashier page, and then leaves the page. */
    patience: random.pick([4000, 8000, 15000]),
    paymentAppTime: random.pick([0, 0, random.between(5, 20), random.between(60, 400)]) * 60000,
    /** The time after which the provider reports the payment to the server. */
    late: random.chance(0.5) ? random.between(500, 20000) : 0,
    trustsApp: random.chance(0.5),
    doesOtherThings: random.chance(0.7),
    /** The server refuses all payments for the first order, but still lists it as unpaid. */
    closesOrder: randomOf(seed, 'closed').chance(0.3),
    fullStorage: randomOf(seed, 'storage').chance(0.2),
    closes: isLate && lateRandom.chance(0.4)
      ? { after: lateRandom.pick([2, 3, 4, 5, 6, 7]), wait: lateRandom.between(0, 3000) }
      : undefined,
  }
  if (isLate) plan.late = lateRandom.chance(0.6) ? lateRandom.between(500, 120000) : 0
  if (name in changingScenarios) return { ...plan, ...planChange(seed, name) }
  const { made, orders } = allScenarios[name]
  const comesBack = made && orders && randomOf(seed, 'comes back').chance(0.4)
  return { ...plan, mind: undefined, ...comesBack && planReturn(seed, plan.missingGuarantees) }
}

export type Plan = ReturnType<typeof planOf>
