import type { Page } from '@playwright/test'
import { setTimeout as sleep } from 'node:timers/promises'
import { tokenOf, type World } from '../sandbox/world.ts'
import { expect, test } from './app.ts'
import { planOf } from './roughPay/plan.ts'
import { residentOf } from './roughPay/resident.ts'
import { roads } from './roughPay/roads.ts'
import { prepare } from './roughPay/run.ts'
import { look } from './roughPay/screen.ts'

interface Try { id: string, thing: string, stage: string }

/** Goes a road up to the payment app, and answers by what name the phone keeps that try. */
async function tryToPay(page: Page, world: World, name: string, start: string, before: string[]) {
  const plan = { ...planOf(1, name), method: '微信支付', calls: 0, doubleTaps: false, reload: undefined, leave: undefined, closes: undefined }
  const resident = residentOf(page, { seed: 1, plan, road: roads[name], world, start, tell: () => {}, leavesUnpaid: () => {} })
  // Another document each time: the app begins anew.
  await page.goto(`/?${before.length}#${start}`)
  let seen = ''
  for (;; await sleep(250)) {
    const tries = await page.evaluate(() => JSON.parse(localStorage.payments || '[]') as Try[]).catch(() => [])
    const opened = tries.find(({ id, stage }) => stage === 'opened' && !before.includes(id))
    if (opened) return opened
    const screen = await page.evaluate(look).catch(() => undefined)
    const isStill = JSON.stringify(screen) === seen
    seen = JSON.stringify(screen)
    // A tap on what still moves hits something else, and one in the payment app pays.
    if (screen?.path && !screen.app && isStill) await resident.act(screen, 250).catch(() => {})
  }
}

/** All roads on which the app takes money, by what is paid for on them. */
const purposes = [
  ['service', 'service-tab', 'service-booking', 'service-page', 'assistant'], ['card', 'card-tab', 'card-buying'], ['difference'],
  ['difference-by-card', 'difference-by-visit'], ['new-date'], ['refund-fee'], ['venue', 'venue-tab'], ['rent'], ['wash'], ['wash-package'],
  ['childcare', 'childcare-records'], ['service-point'], ['fees'], ['older-fees'], ['recharge'],
]

test('each way to take money has its purpose', () => expect(purposes.flat().toSorted()).toEqual(Object.keys(roads).toSorted()))

for (const names of purposes) {
  test(`tries to pay for the same thing share a name, wherever they begin: ${names.join(', ')}`, async ({ page, sandbox: { world } }) => {
    await page.addInitScript(prepare, tokenOf('13800000001'))
    const starts = names.map(name => [name, roads[name].open(world)])
    const tries: Try[] = []
    for (const [name, start] of names.length > 1 ? starts : [...starts, ...starts]) {
      tries.push(await tryToPay(page, world, name, start, tries.map(({ id }) => id)))
    }
    expect(new Set(tries.map(({ thing }) => thing)).size, tries.map(({ thing }) => thing).join('\n')).toBe(1)
  })
}
