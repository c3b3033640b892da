/*
 * Turns the status codes of childcare visits and enrolments into labels and colors, and works out
 * an enrolment's fee. Visits and enrolments have their own labels but share `colorOf`. `feeOf`
 * takes `packagePrice` if it is a number other than 0, else `orderMoney`: '' and '1200.50' give
 * 1200.5. Both `isPayable` and `payStatusRow` depend on that fee, so a free enrolment is never
 * payable.
 */
import { payStates } from '@/api/states'
import { childcareStates, type ChildcareEnrollment } from './api/childcare'
import type { InfoRow } from '@/components/InfoCard.vue'
import { statusTable } from '@/utils/statusTable'

const { pending, confirmed, completed, cancelled } = childcareStates

/** The server sends a code or a word. */
const colors: [codes: string[], color: string][] = [
  [[pending, confirmed, 'PENDING', 'SUBMITTED', 'CONFIRMED', 'PROCESSING'], 'orange'],
  [[completed, 'COMPLETED', 'APPROVED'], 'green'],
  [[cancelled, 'CANCELLED', 'REJECTED'], 'red'],
]
/**
 * The first row that contains the code wins, and an unknown or empty code is gray.
 */
const colorOf = (code: string) => colors.find(([codes]) => codes.includes(code))?.[1] ?? 'gray'

const visitLabels = new Map([
  [pending, '待确认'], ['PENDING', '待确认'], [confirmed, '已确认'], ['CONFIRMED', '已确认'],
  [completed, '已完成'], ['COMPLETED', '已完成'], [cancelled, '已取消'], ['CANCELLED', '已取消'],
])
export const visitStatus = (code = '') => ({ text: visitLabels.get(code) ?? code, color: colorOf(code) })

export const isVisitOpen = (code = '') => [pending, 'PENDING'].includes(code)
export const isVisitCancelled = (code = '') => [cancelled, 'CANCELLED', 'REJECTED'].includes(code)

const enrollmentLabels = new Map([[pending, '待确认'], [confirmed, '已确认'], [completed, '已入托'], [cancelled, '已取消']])
/**
 * `unknown` replaces only the text of a code without a label. The color still comes from the code.
 */
export const enrollmentStatus = (code = '', unknown = code) => ({ text: enrollmentLabels.get(code) ?? unknown, color: colorOf(code) })

const payStatusOf = statusTable({
  [payStates.unpaid]: ['待支付', 'primary'],
  [payStates.failed]: ['支付失败', 'error'],
  [payStates.paid]: ['已支付', 'success'],
  [payStates.refunded]: ['交易退款', 'primary'],
  [payStates.refunding]: ['退款中', 'primary'],
  [payStates.refundFailed]: ['退款失败', 'error'],
})

/** In yuan. 0 means free. */
export const feeOf = ({ packagePrice, orderMoney }: Pick<ChildcareEnrollment, 'packagePrice' | 'orderMoney'>) =>
  Number(packagePrice) || Number(orderMoney) || 0

/** A cancelled enrolment may still be called unpaid. */
export const isPayable = (enrollment: ChildcareEnrollment) =>
  feeOf(enrollment) > 0 && enrollment.payStatus === payStates.unpaid && enrollment.status !== cancelled

export function payStatusRow(enrollment: ChildcareEnrollment): InfoRow {
  // The pay status counts only if there is a fee. For a fee of 0, '' is looked up instead.
  const { text, color } = payStatusOf(feeOf(enrollment) > 0 ? enrollment.payStatus : '')
  return ['支付状态', text, color as InfoRow[2]]
}
