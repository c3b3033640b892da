/** All amounts are in ten thousand yuan. */
import type { AnnualIncomeSummary, QuarterlyIncomeItem } from '../../../src/features/property/api/publicIncome.ts'
import { pageOf, Refusal, type Sandbox } from '../../http.ts'
import { perWorld } from '../../world.ts'
import { dictionariesOf } from '../../ground/dictionaries.ts'

/**
 * `perQuarter` is the amount due per quarter in the oldest of the generated years; later years
 * grow from it.
 */
const contracts: [projectName: string, perQuarter: number][] = [['电梯广告', 3.6], ['地面临时停车', 5.25], ['快递柜场地', 0.8]]
/**
 * Rounds to two decimals after each step, so that floating-point remainders do not build up in the
 * balances.
 */
const round = (amount: number) => Math.round(amount * 100) / 100
const sum = (amounts: number[]) => round(amounts.reduce((total, amount) => total + amount, 0))

const incomeOf = perWorld((world) => {
  const thisYear = new Date().getFullYear()
  const items: (QuarterlyIncomeItem & { communityId: string | number })[] = []
  const summaries: AnnualIncomeSummary[] = []
  for (const { id: communityId, communityName } of world.communities.slice(0, 2)) {
    let initialBalance = 12.5
    // Covers the four complete years before the current one. They must run from oldest to newest,
    // because each closing balance becomes the next opening balance.
    for (let year = thisYear - 4; year < thisYear; year++) {
      const earned = contracts.flatMap(([projectName, perQuarter], contract) => [1, 2, 3, 4].map((quarter) => {
        // The amount grows by 5% of the base each year: 3.6 in the first year becomes 4.14 in the
        // fourth.
        const receivable = round(perQuarter * (1 + (year - thisYear + 4) / 20))
        // The last quarter is only 90% paid, which makes the received and receivable amounts
        // differ. Of 4.14 due, 3.73 is received; costs of 0.41 and 1.24 leave 2.08 received,
        // against 2.49 receivable.
        const received = quarter === 4 ? round(receivable * 0.9) : receivable
        const maintenanceExpense = round(receivable * 0.1)
        const propertyShare = round(receivable * 0.3)
        const costs = maintenanceExpense + propertyShare
        // `totalReceived` is the running total for the year. In the fourth quarter of the first
        // year, 3.6 gives 3 × 3.6 + 3.24 = 14.04.
        return {
          id: `${communityId}${year}${quarter}${contract}`, year: String(year), quarter: String(quarter), communityId, communityName,
          projectName,
          receivable, received, maintenanceExpense, propertyShare,
          receivableBalance: round(receivable - costs), receivedBalance: round(received - costs),
          totalReceived: round(receivable * (quarter - 1) + received),
        }
      }))
      // Puts the latest quarter first. The sort is stable, so the contracts keep their order
      // within a quarter.
      items.push(...earned.toSorted((a, b) => Number(b.quarter) - Number(a.quarter)))
      const annualIncome = sum(earned.map(({ receivedBalance }) => receivedBalance))
      // 60% of the income is spent and the rest is added to the balance.
      const annualUsage = round(annualIncome * 0.6)
      const incomeUsageBalance = round(annualIncome - annualUsage)
      const annualBalance = round(initialBalance + incomeUsageBalance)
      summaries.push({
        id: `${communityId}${year}`, year: String(year), communityId, communityName, initialBalance, annualIncome, annualUsage,
        incomeUsageBalance, annualBalance,
      })
      initialBalance = annualBalance
    }
  }
  return { items, summaries }
})

export function publicIncome({ world, get }: Sandbox) {
  const { items, summaries } = incomeOf(world)
  Object.assign(dictionariesOf(world), { quarterly_type: { 1: '第一季度', 2: '第二季度', 3: '第三季度', 4: '第四季度' } })

  // Compares as text because query values are strings while the ids may be numbers. Both fields
  // must match, so a query without a year finds nothing.
  const isAsked = (query: Record<string, string>) => ({ year, communityId }: { year: string | number, communityId: string | number }) =>
    String(year) === query.year && String(communityId) === query.communityId
  function findRow<Row extends { id: string | number }>(rows: Row[], id: string) {
    const row = rows.find(row => row.id === id)
    if (!row) throw new Refusal('收益记录不存在')
    return row
  }

  // A year without a summary is answered with null, whereas an unknown id is refused.
  get('/app/communityAnnualSummary/getByYear', ({ query }) => summaries.find(isAsked(query)) ?? null)
  get('/app/communityAnnualSummary/:id', ({ params }) => findRow(summaries, params.id))
  get('/app/communityQuarterlyDetail/list', ({ query }) => pageOf(items.filter(isAsked(query)), query))
  get('/app/communityQuarterlyDetail/:id', ({ params }) => findRow(items, params.id))
}
