/** How visits and enrolments stand, as their records say it. */
import type { ChildcareEnrollment } from './api/childcare'
import type { InfoRow } from '@/components/InfoCard.vue'
import { statusTable } from '@/utils/statusTable'

/** The service names a visit's state by a code or by a word. */
export const visitStatus = (code = '') => statusTable({
  '01': ['待确认', 'orange'], 'PENDING': ['待确认', 'orange'],
  '02': ['已确认', 'orange'], 'CONFIRMED': ['已确认', 'orange'],
  '03': ['已完成', 'green'], 'COMPLETED': ['已完成', 'green'],
  '04': ['已取消', 'red'], 'CANCELLED': ['已取消', 'red'],
}, [code, 'gray'])(code)

export const isVisitOpen = (code = '') => ['01', 'PENDING'].includes(code)
/** Whoever books the same again wants another one. */
export const isVisitOff = (code = '') => ['04', 'CANCELLED', 'REJECTED'].includes(code)

export const enrollmentStatus = (code = '', unknown = code) => statusTable({
  '01': ['待确认', 'orange'], '02': ['已确认', 'orange'], '03': ['已入托', 'green'], '04': ['已取消', 'red'],
}, [unknown, unknown === code ? 'gray' : 'orange'])(code)

const payStatusOf = statusTable({
  1: ['待支付', 'primary'], 2: ['支付失败', 'error'], 3: ['已支付', 'success'], 4: ['交易退款', 'primary'], 5: ['退款中', 'primary'], 6: ['退款失败', 'error'],
})

/** Yuan; 0 is free. */
export const feeOf = ({ packagePrice, orderMoney }: Pick<ChildcareEnrollment, 'packagePrice' | 'orderMoney'>) =>
  Number(packagePrice) || Number(orderMoney) || 0

/** It is also said of one that has been given up, which nobody can pay any more. */
export const isPayable = (enrollment: ChildcareEnrollment) =>
  feeOf(enrollment) > 0 && enrollment.payStatus === '1' && enrollment.status !== '04'

/** What costs nothing has no payment. */
export function payStatusRow(enrollment: ChildcareEnrollment): InfoRow {
  const { text, color } = payStatusOf(feeOf(enrollment) > 0 ? enrollment.payStatus : '')
  return ['支付状态', text, color as InfoRow[2]]
}
