import type { ChildcareEnrollment } from './api/childcare'
import type { InfoRow } from '@/components/InfoCard.vue'
import { statusTable } from '@/utils/statusTable'

/** The server sends a code or a word. */
const colors: [codes: string[], color: string][] = [
  [['01', '02', 'PENDING', 'SUBMITTED', 'CONFIRMED', 'PROCESSING'], 'orange'],
  [['03', 'COMPLETED', 'APPROVED'], 'green'],
  [['04', 'CANCELLED', 'REJECTED'], 'red'],
]
const colorOf = (code: string) => colors.find(([codes]) => codes.includes(code))?.[1] ?? 'gray'

const visitLabels = new Map([
  ['01', '待确认'], ['PENDING', '待确认'], ['02', '已确认'], ['CONFIRMED', '已确认'],
  ['03', '已完成'], ['COMPLETED', '已完成'], ['04', '已取消'], ['CANCELLED', '已取消'],
])
export const visitStatus = (code = '') => ({ text: visitLabels.get(code) ?? code, color: colorOf(code) })

export const isVisitOpen = (code = '') => ['01', 'PENDING'].includes(code)
export const isVisitCancelled = (code = '') => ['04', 'CANCELLED', 'REJECTED'].includes(code)

const enrollmentLabels = new Map([['01', '待确认'], ['02', '已确认'], ['03', '已入托'], ['04', '已取消']])
export const enrollmentStatus = (code = '', unknown = code) => ({ text: enrollmentLabels.get(code) ?? unknown, color: colorOf(code) })

const payStatusOf = statusTable({
  1: ['待支付', 'primary'], 2: ['支付失败', 'error'], 3: ['已支付', 'success'], 4: ['交易退款', 'primary'], 5: ['退款中', 'primary'], 6: ['退款失败', 'error'],
})

/** In yuan. 0 means free. */
export const feeOf = ({ packagePrice, orderMoney }: Pick<ChildcareEnrollment, 'packagePrice' | 'orderMoney'>) =>
  Number(packagePrice) || Number(orderMoney) || 0

/** A cancelled enrolment may still have the `payStatus` "1" (unpaid). */
export const isPayable = (enrollment: ChildcareEnrollment) =>
  feeOf(enrollment) > 0 && enrollment.payStatus === '1' && enrollment.status !== '04'

export function payStatusRow(enrollment: ChildcareEnrollment): InfoRow {
  const { text, color } = payStatusOf(feeOf(enrollment) > 0 ? enrollment.payStatus : '')
  return ['支付状态', text, color as InfoRow[2]]
}
