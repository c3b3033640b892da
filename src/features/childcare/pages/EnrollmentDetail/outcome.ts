/*
 * Chooses the title, text and tips that describe an enrolment after it was sent. `outcomeOf`
 * reduces the payment to one value, then takes the first row of the table that fits both the
 * status and the payment, so the order of the rows decides.
 */
import { payStates } from '@/api/states'
import { childcareStates, type ChildcareEnrollment } from '@/features/childcare/api/childcare'
import { feeOf } from '@/features/childcare/records'

export interface Outcome {
  title: string
  text?: string
  tips: string[]
  closed?: boolean
  /** The number of finished steps. Missing until staff have confirmed the enrolment. */
  done?: number
}

const submitted = (text: string): Outcome => ({
  title: '报名提交成功！', text,
  tips: ['请保持手机畅通，等待工作人员联系', '审核通过后需前往机构完成入托手续', '如有疑问可致电机构咨询'],
})
const enrollAgain = '如需报名请返回首页重新提交'
const review = '工作人员将在1-2个工作日内审核并联系您'

const { confirmed, completed, cancelled } = childcareStates
const { unpaid, failed, paid } = payStates
/** The first matching row is used. An empty value matches everything. */
const outcomes: [status: string, payStatuses: string[], outcome: Outcome][] = [
  [cancelled, [unpaid, failed], {
    title: '报名已取消', text: '支付失败，报名已自动取消，如需报名请重新提交', tips: ['支付未完成，本次报名已自动取消', enrollAgain], closed: true,
  }],
  [cancelled, [], { title: '报名已取消', tips: [], closed: true }],
  ['', [failed], { title: '支付未完成', text: '支付未完成，请稍后重试或重新报名', tips: [enrollAgain], closed: true }],
  ['', [unpaid], submitted('报名已提交，请尽快完成套餐费用支付')],
  [confirmed, [], { ...submitted('审核已通过，工作人员将电话联系您办理入托手续'), title: '报名已确认', done: 2 }],
  [completed, [], { title: '宝宝已入托', tips: ['如有疑问可致电机构咨询'], done: 4 }],
  ['', [paid], submitted(`支付已完成，${review}`)],
  ['', [], submitted(review)],
]

export function outcomeOf(enrollment: ChildcareEnrollment) {
  const { status, payStatus } = enrollment
  // Without a fee or a pay status, 'free' fits only the rows that list no payments. For status
  // '04' with a fee of 0, the row for unpaid and failed payments is passed over, and the plain
  // 报名已取消 is used.
  const payment = feeOf(enrollment) > 0 && payStatus ? payStatus : 'free'
  // The last row fits everything, so `find` can't come back empty.
  const [, , outcome] = outcomes.find(([forStatus, forPayments]) =>
    (!forStatus || forStatus === status) && (!forPayments.length || forPayments.includes(payment)))!
  return outcome
}
