import { ApiError, quietly } from '@/api/request'
import { useMadeOrder } from '@/composables/useMadeOrder'
import {
  createChildcareEnrollment, getChildcareEnrollment, listMyChildcareEnrollments, type ChildcareEnrollment, type ChildcareEnrollmentForm,
} from '@/features/childcare/api/childcare'
import { placeOf, refusedEnrollments, type useChildcarePayment } from '@/features/childcare/childcarePayment'
import { toast } from '@/platform/dialogs'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { readPayStatus } from '@/services/payment/answers'
import { userKey } from '@/store/userKey'
import { compareRecords } from '@/utils/sameValue'

const unpaidKey = () => userKey('unpaidEnrollment')
/** Stores the number of an unpaid enrolment. The form keeps the child's data until this enrolment is paid. */
export const noteUnpaid = (enrollNo: string) => setStorage(unpaidKey(), enrollNo)
/** If the stored enrolment has been paid meanwhile, returns the child's name, so that the form can be emptied. */
export async function findPaidChild() {
  const enrollNo = getStorage<string>(unpaidKey())
  if (!enrollNo) return undefined
  const { payStatus, babyName } = await getChildcareEnrollment(enrollNo, { quiet: true })
  if (readPayStatus(payStatus).status !== 'paid') return undefined
  removeStorage(unpaidKey())
  return babyName
}

const list = async () => (await listMyChildcareEnrollments()).map(enrollment => ({ ...enrollment, id: enrollment.enrollNo }))

const identifyBy: (keyof ChildcareEnrollmentForm)[] =
  ['classId', 'className', 'packageId', 'babyName', 'babyBirthday', 'babyGender', 'parentName', 'parentPhone', 'remark']

/** Returns whether an enrolment can still be paid, or is free of charge. */
const isDue = ({ enrollNo, payStatus }: ChildcareEnrollment) => (payStatus || '1') === '1' && !refusedEnrollments.has(enrollNo)
/** Returns whether staff haven't confirmed or cancelled an enrolment yet, and it can still be paid. */
const isWaiting = (enrollment: ChildcareEnrollment) => (enrollment.status || '01') === '01' && isDue(enrollment)
/** Returns whether an enrolment is still valid. After a failed or refunded payment it isn't, and the parent must enrol again. */
const countsAsMade = (enrollment: ChildcareEnrollment) => enrollment.status !== '04' && (enrollment.payStatus === '3' || isDue(enrollment))

/** Sends the enrolment. Returns its number, which is needed for the payment. */
async function create(form: ChildcareEnrollmentForm) {
  const { enrollNo } = await createChildcareEnrollment(form) ?? {}
  if (enrollNo) return enrollNo
  const msg = '报名提交失败'
  toast(msg)
  throw new ApiError({ code: 'REFUSED', msg })
}

/**
 * Enrols a child. If the same enrolment already exists, it is used again, even if it has been paid on another phone.
 * Returns the enrolment from the server, which contains the price.
 */
export function useEnrollment({ prepareOrder }: Pick<ReturnType<typeof useChildcarePayment>, 'prepareOrder'>) {
  const made = useMadeOrder(create, { name: 'childcareEnrollment', list: async () => (await list()).filter(countsAsMade), identifyBy })

  return async function enroll(form: ChildcareEnrollmentForm): Promise<ChildcareEnrollment | undefined> {
    // A payment for an earlier version of the form may still be open. Then the user is asked before a new enrolment is made.
    const questions = [...new Set([made.wanted() ?? form, form].map(placeOf))].map(prepareOrder)
    const own = made.find(form)
    const isOwn = ({ enrollNo }: ChildcareEnrollment) => enrollNo === own
    const enrollments = await quietly(list).catch((): ChildcareEnrollment[] => [])
    const isSame = (enrollment: ChildcareEnrollment) => compareRecords(form, enrollment, identifyBy) === 'same'
    const known = enrollments.find(enrollment => isOwn(enrollment) && countsAsMade(enrollment))
      ?? enrollments.find(enrollment => isWaiting(enrollment) && isSame(enrollment))
    if (known) return known
    let enrollNo = enrollments.some(isOwn) ? undefined : own
    if (!enrollNo) {
      for (const mayOrder of questions) if (!await mayOrder()) return
      enrollNo = await made.create(form)
    }
    // If the new enrolment isn't in the server's list yet, the data from the form is returned.
    return enrollNo
      ? (await list().catch(() => [])).find(enrollment => enrollment.enrollNo === enrollNo) ?? { ...form, enrollNo }
      : undefined
  }
}
