/*
 * Checks that the chosen bills run from the earliest one without a gap, and returns the message to
 * show, or undefined if they do.
 */
import type { PropertyBill } from '@/features/fees/api/propertyFee'

/** `bills` starts with the earliest bill. */
export function checkConsecutiveBills(bills: PropertyBill[], chosen: ReadonlySet<string>) {
  if (!chosen.size) return '请选择待缴账单'
  // With bills 1, 2, 3 and 1 and 3 chosen, bill 2 is missing at index 1: a gap. Index 0 means the
  // earliest was skipped.
  const firstMissing = bills.slice(0, chosen.size).findIndex(({ id }) => !chosen.has(id))
  if (firstMissing > 0) return '请选择连续月份进行缴费'
  const { billMonth } = bills[0]
  if (firstMissing === 0) return `你还有${billMonth ? `${billMonth.replace('-', '年')}月` : '最早'}的账单未支付，需从最早账单开始支付`
}
