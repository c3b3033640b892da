import { expect, test } from '@playwright/test'
import { payRoughly } from './roughPay/run.ts'

const runs: [seed: number, scenario: string][] = [
  // In these runs, calls, answers or files are late or get lost.
  [303, 'service-page'], [319, 'recharge'], [330, 'service-point'], [339, 'service-point'],
  // In these runs the resident stays in a payment app for a long time.
  [320, 'service'], [317, 'childcare'],
]
for (const [seed, scenario] of runs) {
  test(`money is taken once, and the app says so, whatever goes wrong meanwhile (${seed})`, async ({ browser }) => {
    const { story, ...faults } = await payRoughly(browser, seed, scenario)
    expect(faults, story).toEqual({ wrong: false, double: false, stuck: false })
  })
}
