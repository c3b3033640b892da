/*
 * Groups balance changes by month for the list, the latest month first. Within a month the records
 * keep their order.
 */
import type { BalanceRecord } from '@/features/payment/api/wallet'

export function groupByMonth(records: BalanceRecord[]) {
  const months = new Map<string, BalanceRecord[]>()
  for (const record of records) {
    // '2024-12-31 23:59:59' gives '2024-12'. Records without a time share one group, which sorts
    // last.
    const month = (record.createTime ?? '').slice(0, 7)
    months.set(month, [...(months.get(month) ?? []), record])
  }
  return [...months].map(([month, list]) => ({ month, list })).sort((a, b) => a.month < b.month ? 1 : -1)
}
