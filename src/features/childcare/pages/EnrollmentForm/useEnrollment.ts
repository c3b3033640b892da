/*
 * Makes an enrolment from the filled-in form, or returns the earlier one that the same form has
 * already made, so that a repeated tap doesn't enrol a child twice. `enroll` first looks for the
 * earlier enrolment, then asks the payment code whether the user may order, and only then creates
 * one. The number of an unpaid enrolment can also be stored, so that `findPaidChild` can tell
 * later whether it was paid.
 */
import { failureKinds, ApiError } from '@/api/failures'
import { payStates } from '@/api/states'
import { useMadeOrder } from '@/composables/useMadeOrder'
import {
  childcareStates, createChildcareEnrollment, getChildcareEnrollment, listMyChildcareEnrollments, type ChildcareEnrollment,
  type ChildcareEnrollmentForm,
} from '@/features/childcare/api/childcare'
import { refusedEnrollments, type useChildcarePayment } from '@/features/childcare/childcarePayment'
import { feeOf } from '@/features/childcare/records'
import { toast } from '@/platform/dialogs'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { readPayStatus } from '@/services/payment/answers'
import { userKey } from '@/store/userKey'

const unpaidKey = () => userKey('unpaidEnrollment')
export const storeUnpaidEnrollment = (enrollNo: string) => setStorage(unpaidKey(), enrollNo)
/**
 * Forgets the stored number only once the enrolment is paid. Until then, or if the request fails,
 * a later call asks again.
 */
export async function findPaidChild() {
  const enrollNo = getStorage<string>(unpaidKey())
  if (!enrollNo) return undefined
  const { payStatus, babyName } = await getChildcareEnrollment(enrollNo, { quiet: true })
  if (readPayStatus(payStatus).status !== 'paid') return undefined
  removeStorage(unpaidKey())
  return babyName
}

const listEnrollments = async () => (await listMyChildcareEnrollments()).map(enrollment => ({ ...enrollment, id: enrollment.enrollNo }))

const identifyBy: (keyof ChildcareEnrollmentForm)[] =
  ['classId', 'className', 'packageId', 'babyName', 'babyBirthday', 'babyGender', 'parentName', 'parentPhone', 'remark']

const isDue = ({ payStatus }: ChildcareEnrollment) => (payStatus || payStates.unpaid) === payStates.unpaid
const isUnpaid = (enrollment: ChildcareEnrollment) =>
  (enrollment.status || childcareStates.pending) === childcareStates.pending && isDue(enrollment)
/**
 * A refused enrolment is given up only while its payment is due; a paid one stays valid. A failed
 * or refunded payment makes it invalid, so the same form gets a new enrolment.
 */
const isStillValid = (enrollment: ChildcareEnrollment) => enrollment.status !== childcareStates.cancelled
  && (enrollment.payStatus === payStates.paid || (isDue(enrollment) && !refusedEnrollments.has(enrollment.enrollNo)))

async function create(form: ChildcareEnrollmentForm) {
  const { enrollNo } = await createChildcareEnrollment(form) ?? {}
  if (enrollNo) return enrollNo
  const msg = '报名提交失败'
  toast(msg)
  throw new ApiError({ code: failureKinds.refused, msg })
}

/** `enroll` returns nothing if it has failed and has already told the user why. */
export function useEnrollment({ prepareOrder }: Pick<ReturnType<typeof useChildcarePayment>, 'prepareOrder'>) {
  let enrollments: ChildcareEnrollment[] = []
  const list = async () => (enrollments = await listEnrollments())
  const made = useMadeOrder({
    name: 'childcareEnrollment', list, identifyBy, numberOf: ({ enrollNo }) => enrollNo, isEnded: enrollment => !isStillValid(enrollment),
  })

  async function enroll(form: ChildcareEnrollmentForm, isFree = false): Promise<ChildcareEnrollment | undefined> {
    const mayOrder = prepareOrder()
    const earlier = await made.findEarlier(form, { isUnpaid, refused: refusedEnrollments })
    // A form for a free package may still meet an earlier enrolment that costs money, and then the
    // payment check applies.
    const mustPay = !isFree || (earlier?.order && feeOf(earlier.order) > 0)
    if (mustPay && !await mayOrder(earlier?.number)) return
    if (earlier?.order) return earlier.order
    const enrollNo = earlier?.number ?? await made.create(form, create)
    if (!enrollNo) return
    // The enrolment exists by now, so a failed reload mustn't make `enroll` fail.
    await list().catch(() => {})
    // The server's list may not contain the new enrolment yet.
    return enrollments.find(enrollment => enrollment.enrollNo === enrollNo) ?? { ...form, enrollNo }
  }
  // A function, because `list` replaces the array on each load.
  return { enroll, listKnown: () => enrollments }
}
