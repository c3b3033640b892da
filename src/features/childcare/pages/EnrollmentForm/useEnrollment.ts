import {
  createChildcareEnrollment, listMyChildcareEnrollments, type ChildcareEnrollment, type ChildcareEnrollmentForm,
} from '@/features/childcare/api/childcare'
import { toast } from '@/platform/dialogs'
import { sendOnce } from '@/services/sendOnce'
import { isSameValue } from '@/utils/sameValue'

const list = async () => (await listMyChildcareEnrollments()).map(enrollment => ({ ...enrollment, id: enrollment.enrollNo }))

const said = ['classId', 'packageId', 'babyName', 'babyBirthday', 'babyGender', 'parentName', 'parentPhone', 'remark'] as const

/**
 * Nobody has dealt with it, and its money is still to come, if it wants any: the same wishes are the same enrolment, whatever
 * became of its first answer. After a payment that failed or was given back they are a new one.
 */
const isWaiting = ({ status, payStatus }: ChildcareEnrollment) => status === '01' && (payStatus || '1') === '1'
const isFor = (form: ChildcareEnrollmentForm) => (enrollment: ChildcareEnrollment) =>
  isWaiting(enrollment) && said.every(field => isSameValue(enrollment[field], form[field]))

/** Enrols a child, unless that has been done and only waits for its money. Answers it as the service has it, with its price. */
export async function enroll(form: ChildcareEnrollmentForm): Promise<ChildcareEnrollment | undefined> {
  const known = (await list()).find(isFor(form))
  if (known) return known
  let enrollNo: string | undefined
  const isSent = await sendOnce(form, async () => {
    enrollNo = (await createChildcareEnrollment(form))?.enrollNo
  }, { name: 'childcareEnrollment', list, by: [...said] })
  if (!isSent) return
  // With a number it stands, even if its list doesn't show it yet.
  const enrolled = (await list().catch(() => [])).find(enrollment => enrollNo ? enrollment.enrollNo === enrollNo : isFor(form)(enrollment))
    ?? (enrollNo ? { ...form, enrollNo } : undefined)
  if (!enrolled) toast('报名提交失败')
  return enrolled
}
