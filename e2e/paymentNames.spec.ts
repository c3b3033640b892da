/*
 * Checks that the phone files payments for the same thing under the same name, whichever page they
 * start from. For each row of `purposes`, a simulated resident taps through the app until a new
 * payment in `localStorage.payments` is opened, and the stored names are then compared. A separate
 * test compares the table with the source code and the scenarios, so that a new kind of payment
 * can't be forgotten.
 */
import type { Page } from '@playwright/test'
import { readdirSync, readFileSync } from 'node:fs'
import { setTimeout as sleep } from 'node:timers/promises'
import { tokenOf, type World } from '../sandbox/world.ts'
import { expect, test } from './app.ts'
import { planOf } from './roughPay/plan.ts'
import { residentOf } from './roughPay/resident.ts'
import { scenarios } from './roughPay/scenarios.ts'
import { preparePage } from './roughPay/run.ts'
import { readScreen } from './roughPay/screen.ts'

/**
 * The fields of a stored payment that matter here. The part of `thing` before the first colon is
 * the kind.
 */
interface Try { id: string, thing: string, stage: string }

/** `before` has the ids of earlier payments. */
async function tryToPay(page: Page, world: World, name: string, start: string, before: string[]) {
  // Fixes the method and switches off the double taps, reloads and exits of the plan, so that the
  // resident goes straight to the payment.
  const plan = { ...planOf(1, name), method: '微信支付', calls: 0, doubleTaps: false, reload: undefined, leave: undefined, closes: undefined }
  const resident = residentOf(page, { seed: 1, plan, scenario: scenarios[name], world, start, tell: () => {}, abandonOrder: () => {} })
  // The number in the address makes the browser load a new document, so the app starts again.
  await page.goto(`/?${before.length}#${start}`)
  let seen = ''
  // The loop has no limit of its own: it ends with a new opened payment or with the time limit of
  // the test. Reading can fail while a document is being replaced, so a failure counts as nothing
  // found and the next round tries again.
  for (;; await sleep(250)) {
    const tries = await page.evaluate(() => JSON.parse(localStorage.payments || '[]') as Try[]).catch(() => [])
    const opened = tries.find(({ id, stage }) => stage === 'opened' && !before.includes(id))
    if (opened) return opened
    const screen = await page.evaluate(readScreen).catch(() => undefined)
    const isStill = JSON.stringify(screen) === seen
    seen = JSON.stringify(screen)
    // The resident taps only when nothing moves, and never in the payment app, since that would pay.
    if (screen?.path && !screen.app && isStill) await resident.act(screen, 250).catch(() => {})
  }
}

/**
 * The names in one row must all lead to the same `thing`. A kind has several rows if its payments
 * are for different things, as with 'price-adjustment'.
 */
const purposes: [kind: string, ...names: string[]][] = [
  // "service-booking" comes last, because booking the same hour again cancels the earlier orders.
  ['service-order', 'service', 'service-tab', 'service-page', 'assistant', 'service-booking'],
  ['card-order', 'card', 'card-tab', 'card-buying'],
  ['price-adjustment', 'difference'], ['price-adjustment', 'difference-by-card', 'difference-by-visit'],
  ['price-adjustment', 'new-date'], ['price-adjustment', 'refund-fee'],
  ['venue', 'venue', 'venue-tab'], ['venue-rent', 'rent'], ['wash-car', 'wash'], ['wash-car-package', 'wash-package'],
  ['childcare-enrollment', 'childcare', 'childcare-records'], ['charge', 'service-point'],
  ['fees', 'fees'], ['property-pay', 'older-fees'], ['recharge', 'recharge'],
]

/**
 * Collects the kinds from the source text: a call like `defineSomePayment<T>('venue', …)` gives
 * 'venue'. The kind must be a literal in single quotes directly after the bracket, or it isn't
 * found.
 */
const kinds = readdirSync('src/features', { recursive: true, encoding: 'utf8' })
  .filter(file => file.endsWith('.ts') && !file.endsWith('.test.ts'))
  .flatMap(file => [...readFileSync(`src/features/${file}`, 'utf8').matchAll(/\bdefine\w*Payment(?:<.*>)?\(\s*'([^']+)'/g)])
  .map(([, kind]) => kind)

test('these tests know every kind of payment and every scenario', () => {
  // Only the table's kinds lose their duplicates, so a kind that is defined twice in the source
  // fails here.
  expect([...new Set(purposes.map(([kind]) => kind))].toSorted()).toEqual(kinds.toSorted())
  expect(purposes.flatMap(([, ...names]) => names).toSorted()).toEqual(Object.keys(scenarios).toSorted())
})

for (const [kind, ...names] of purposes) {
  test(`the phone stores all payments for the same thing under one name, wherever they begin: ${names.join(', ')}`, async ({
    page, sandbox: { world },
  }) => {
    await page.addInitScript(preparePage, tokenOf('13800000001'))
    const starts = names.map(name => [name, scenarios[name].open(world)])
    const tries: Try[] = []
    // A single start would always agree with itself, so it runs twice: 'service-point' gives two
    // payments to compare.
    const runs = names.length > 1 ? starts : [...starts, ...starts]
    for (const [name, start] of runs) {
      tries.push(await tryToPay(page, world, name, start, tries.map(({ id }) => id)))
    }
    const things = tries.map(({ thing }) => thing)
    expect(new Set(things).size, things.join('\n')).toBe(1)
    expect(things[0].split(':')[0]).toBe(kind)
  })
}
