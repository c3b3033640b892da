/** Usage: `npm run rough-pay -- --runs 150 --seed 1 [--scenario NAME] [--pages 4]` */
import { chromium } from '@playwright/test'
import { parseArgs } from 'node:util'
import { runnerImport } from 'vite'
import { findChromium } from './chromium.mjs'

const { values } = parseArgs({
  options: {
    runs: { type: 'string', default: '150' }, seed: { type: 'string', default: '1' },
    scenario: { type: 'string' }, pages: { type: 'string', default: '4' },
  },
})
const [runs, first, pages] = [values.runs, values.seed, values.pages].map(Number)
const { module: { payRoughly, scenarios } } = await runnerImport('./e2e/roughPay/run.ts')
if (values.scenario && !scenarios[values.scenario]) {
  console.error(`--scenario is one of: ${Object.keys(scenarios).join(', ')}`)
  process.exit(1)
}

const seeds = Array.from({ length: runs }, (_, index) => first + index)
/** "broken" counts the runs that stopped because of the browser or a busy machine. */
const total = { runs: 0, wrong: 0, double: 0, stuck: 0, broken: 0 }
const browser = await chromium.launch({ executablePath: findChromium() })
async function work() {
  for (let seed = seeds.shift(); seed !== undefined; seed = seeds.shift()) {
    const { story, ...faults } = await payRoughly(browser, seed, values.scenario)
      .catch(error => ({ broken: true, story: `seed ${seed}: ${error.message}` }))
    total.runs++
    for (const [name, happened] of Object.entries(faults)) total[name] += Number(happened)
    if (runs === 1 || Object.values(faults).includes(true)) console.log(`\n${story}\n`)
  }
}
await Promise.all(Array.from({ length: Math.min(pages, runs) }, work))
await browser.close()
console.log(Object.entries(total).map(entry => entry.join('=')).join(' '))
process.exit(total.wrong || total.double || total.stuck || total.broken ? 1 : 0)
