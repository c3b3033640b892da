import { expect, test } from '@playwright/test'
import { payRoughly } from './roughPay/run.ts'

// `npm run rough-pay` tries as many more as one likes.
const runs: [seed: number, road?: string][] = [
  [11], [20], [45],
  // After a long stay in the payment app, whose provider tells the service some seconds late.
  [563, 'service-point'], [2614, 'recharge'], [2793, 'service'],
]
for (const [seed, road] of runs) {
  test(`money is taken once, and the app says so, whatever goes wrong meanwhile (${seed})`, async ({ browser }) => {
    const { story, ...faults } = await payRoughly(browser, seed, road)
    expect(faults, story).toEqual({ wrong: false, double: false, stuck: false })
  })
}
