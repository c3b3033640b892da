import { ApiError, quietly } from '@/api/request'
import { useMadeOrder } from '@/composables/useMadeOrder'
import {
  createChildcareEnrollment, getChildcareEnrollment, listMyChildcareEnrollments, type ChildcareEnrollment, type ChildcareEnrollmentForm,
} from '@/features/childcare/api/childcare'
import { placeOf, refusedEnrollments, type useChildcarePayment } from '@/features/childcare/childcarePayment'
import { toast } from '@/platform/dialogs'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { readPayStatus } from '@/services/payment/answers'
import { ownKey } from '@/store/ownKey'
import { compareMeanings, meaningsOf } from '@/utils/sameValue'

const unpaidKey = () => ownKey('unpaidEnrollment')
/** The form keeps what was filled in for this enrolment until it is paid. */
export const noteUnpaid = (enrollNo: string) => setStorage(unpaidKey(), enrollNo)
/** The name of the child whose enrolment has been paid meanwhile, here or elsewhere. */
export async function findPaidChild() {
  const enrollNo = getStorage<string>(unpaidKey())
  if (!enrollNo) return undefined
  const { payStatus, babyName } = await getChildcareEnrollment(enrollNo, { quiet: true })
  if (readPayStatus(payStatus).status !== 'paid') return undefined
  removeStorage(unpaidKey())
  return babyName
}

const list = async () => (await listMyChildcareEnrollments()).map(enrollment => ({ ...enrollment, id: enrollment.enrollNo }))

const by: (keyof ChildcareEnrollmentForm)[] =
  ['classId', 'className', 'packageId', 'babyName', 'babyBirthday', 'babyGender', 'parentName', 'parentPhone', 'remark']

/** Returns whether an enrolment is free or can still be paid. */
const isDue = ({ enrollNo, payStatus }: ChildcareEnrollment) => (payStatus || '1') === '1' && !refusedEnrollments.has(enrollNo)
/** Returns whether the staff haven't dealt with an enrolment yet. */
const isWaiting = (enrollment: ChildcareEnrollment) => (enrollment.status || '01') === '01' && isDue(enrollment)
/** Returns whether an enrolment is paid or can still be paid. After a failed or refunded payment the parent needs a new one. */
const stands = (enrollment: ChildcareEnrollment) => enrollment.status !== '04' && (enrollment.payStatus === '3' || isDue(enrollment))

/** Sends the enrolment and returns its number, which the payment needs. */
async function create(form: ChildcareEnrollmentForm) {
  const { enrollNo } = await createChildcareEnrollment(form) ?? {}
  if (enrollNo) return enrollNo
  const msg = '报名提交失败'
  toast(msg)
  throw new ApiError({ code: 'REFUSED', msg })
}

/**
 * Enrols a child, unless there is already such an enrolment. The enrolment of this page is used even if another phone has paid it.
 * Returns the service's record, with the price.
 */
export function useEnrollment({ askToOrder }: Pick<ReturnType<typeof useChildcarePayment>, 'askToOrder'>) {
  const made = useMadeOrder(create, { name: 'childcareEnrollment', list: async () => (await list()).filter(stands), by })

  return async function enroll(form: ChildcareEnrollmentForm): Promise<ChildcareEnrollment | undefined> {
    // The user may already have paid for their earlier entries. Until that is clear, the app sells them nothing else.
    const questions = [...new Set([made.wanted() ?? form, form].map(placeOf))].map(askToOrder)
    const own = made.find(form)
    const isOwn = ({ enrollNo }: ChildcareEnrollment) => enrollNo === own
    const enrollments = await quietly(list).catch((): ChildcareEnrollment[] => [])
    const isSame = (enrollment: ChildcareEnrollment) => compareMeanings(meaningsOf(form, by), meaningsOf(enrollment, by)) === 'same'
    const known = enrollments.find(enrollment => isOwn(enrollment) && stands(enrollment))
      ?? enrollments.find(enrollment => isWaiting(enrollment) && isSame(enrollment))
    if (known) return known
    let enrollNo = enrollments.some(isOwn) ? undefined : own
    if (!enrollNo) {
      for (const mayOrder of questions) if (!await mayOrder()) return
      enrollNo = await made.make(form)
    }
    // An enrolment with a number exists, even if the list doesn't show it yet.
    return enrollNo
      ? (await list().catch(() => [])).find(enrollment => enrollment.enrollNo === enrollNo) ?? { ...form, enrollNo }
      : undefined
  }
}
