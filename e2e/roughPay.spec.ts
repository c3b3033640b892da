import { expect, test } from '@playwright/test'
import { payRoughly } from './roughPay/run.ts'

// `npm run rough-pay` tries as many more as one likes.
const runs: [seed: number, road: string][] = [
  // A refusal after the service has acted, calls that reach it late, lost answers, and files that don't load.
  [303, 'service-page'], [319, 'recharge'], [330, 'service-point'], [339, 'service-point'],
  // A long stay in a payment app.
  [320, 'service'], [317, 'childcare'],
]
for (const [seed, road] of runs) {
  test(`money is taken once, and the app says so, whatever goes wrong meanwhile (${seed})`, async ({ browser }) => {
    const { story, ...faults } = await payRoughly(browser, seed, road)
    expect(faults, story).toEqual({ wrong: false, double: false, stuck: false })
  })
}
