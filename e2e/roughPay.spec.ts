import { expect, test } from '@playwright/test'
import { payRoughly } from './roughPay/run.ts'

// `npm run rough-pay` tries as many more as one likes.
for (const seed of [11, 20, 45]) {
  test(`money is taken once, and the app says so, whatever goes wrong meanwhile (${seed})`, async ({ browser }) => {
    const { story, ...faults } = await payRoughly(browser, seed)
    expect(faults, story).toEqual({ wrong: false, double: false, stuck: false })
  })
}
