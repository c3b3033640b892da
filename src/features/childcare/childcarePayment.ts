/** The server gives each payment an order number, which differs from the enrolment's number. */
import { isUnanswered, quietly } from '@/api/failures'
import { payStates } from '@/api/states'
import {
  cancelPendingChildcareEnrollmentPay, childcareStates, createChildcareEnrollmentPay, getChildcareEnrollment, listMyChildcareEnrollments,
  queryChildcareEnrollmentPay, type ChildcareEnrollment,
} from './api/childcare'
import dayjs from '@/platform/dayjs'
import { pageDialogs } from '@/platform/dialogs'
import { getStorage, setStorage } from '@/platform/storage'
import { closed, readPayStatus, readProviderState } from '@/services/payment/answers'
import { readPayment } from '@/services/payment/createAnswer'
import { defineOrderPayment } from '@/services/payment/definePayment'
import { refusedOrders } from '@/services/payment/refusedOrders'
import type { PaymentOutcome, PaymentPopupRef } from '@/services/payment/types'
import { userKey } from '@/store/userKey'
import { compareRecords } from '@/utils/sameValue'
import { asRecord } from '@/utils/shapes'
import { feeOf } from './records'

/** The phone stores the order numbers, because the app may restart during a payment. */
const orderCodes = () => asRecord<Record<string, string>>(getStorage(userKey('childcareOrders')))
function keepOrderCode(enrollNo: string, orderCode?: string) {
  const others = Object.entries(orderCodes()).filter(([other]) => other !== enrollNo).slice(-9)
  setStorage(userKey('childcareOrders'), Object.fromEntries(orderCode ? [...others, [enrollNo, orderCode]] : others))
}

/** Also loads the enrolment, because it may have been paid on another phone. */
export async function queryEnrollmentPayment({ number: enrollNo }: { number: string }) {
  const orderCode = orderCodes()[enrollNo]
  const order = orderCode ? readProviderState(await queryChildcareEnrollmentPay(orderCode)) : undefined
  if (order?.status === 'paid') return order
  const { payStatus, payTime, status } = await getChildcareEnrollment(enrollNo, { quiet: true })
  const state = readPayStatus(payStatus, payTime)
  if (status === childcareStates.cancelled && payStatus !== payStates.paid) return closed()
  return state.status === 'paid' ? state : order ?? state
}

export const refusedEnrollments = refusedOrders('enrollment')

const enrollmentPage = (enrollNo: string) => `/pagesChildcare/pages/enrollment-success?enrollNo=${encodeURIComponent(enrollNo)}`

const usePayment = defineOrderPayment<{ subject: string }>('childcare-enrollment', {
  scene: 'childcare',
  webviewTitle: '托育报名支付',
  async pay({ number: enrollNo }, { channelCode }, code) {
    try {
      const payment = { enrollNo, payChannelCode: channelCode, ...(code && { code }) }
      const answer = await refusedEnrollments.recordResult(enrollNo, createChildcareEnrollmentPay(payment))
      keepOrderCode(enrollNo, readPayment(answer).number)
      return answer
    } catch (error) {
      if (isUnanswered(error)) keepOrderCode(enrollNo)
      throw error
    }
  },
  queryOrder: queryEnrollmentPayment,
  async onCancelOrder({ number: enrollNo }) {
    const orderCode = orderCodes()[enrollNo]
    return orderCode ? cancelPendingChildcareEnrollmentPay(orderCode) : undefined
  },
  successPage: ({ number }) => enrollmentPage(number),
  resultActions: enrollNo => ({
    primaryAction: enrollmentPage(enrollNo),
    secondaryAction: '/pagesChildcare/pages/index',
    retryAction: '/pagesChildcare/pages/my-records?tab=enrollment',
  }),
})

type PaymentCheck = Pick<ReturnType<typeof usePayment>, 'isPaymentTold'>
/** The server may say "unpaid" for some seconds after a payment. */
export const withToldPayment = (enrollment: ChildcareEnrollment, { isPaymentTold }: PaymentCheck) =>
  isPaymentTold(enrollment.enrollNo) && enrollment.payStatus === payStates.unpaid
    ? { ...enrollment, payStatus: payStates.paid }
    : enrollment

export const enrollmentSubjectOf = ({ className, babyName }: Pick<ChildcareEnrollment, 'className' | 'babyName'>) =>
  `${className}:${babyName}`

/** Without `createTime`, the enrolment is so new that the server's list doesn't contain it yet. */
const madeOn = ({ createTime }: ChildcareEnrollment) => dayjs(createTime).format('YYYY-MM-DD')
const isPaid = ({ status, payStatus }: ChildcareEnrollment) => status !== childcareStates.cancelled && payStatus === payStates.paid

export function useChildcarePayment(options?: Parameters<typeof usePayment>[0]) {
  const { modal } = pageDialogs()
  const payment = usePayment(options)
  /** An older enrolment isn't meant, because parents enrol their child again when the time is over, and neither is another package. */
  const findPaidTwin = (wanted: ChildcareEnrollment, enrollments: ChildcareEnrollment[]) =>
    enrollments.find(enrollment => enrollment.enrollNo !== wanted.enrollNo && isPaid(withToldPayment(enrollment, payment))
      && enrollmentSubjectOf(enrollment) === enrollmentSubjectOf(wanted) && madeOn(enrollment) >= madeOn(wanted)
      && compareRecords(wanted, enrollment, ['packageId', 'packageName']) !== 'other')

  return {
    ...payment,
    /**
     * `known` holds the user's enrolments if the page has just loaded them. The cashier opens with the channel `onlineChannelCode`
     * selected.
     */
    async pay(
      popup: PaymentPopupRef, enrollment: ChildcareEnrollment, known?: ChildcareEnrollment[], amount = feeOf(enrollment),
      onlineChannelCode?: string,
    ): Promise<PaymentOutcome> {
      if (findPaidTwin(enrollment, known ?? await quietly(listMyChildcareEnrollments).catch(() => []))) {
        const text = `${enrollment.babyName}已报名“${enrollment.className}”并支付成功，再付一次会重复扣款`
        const { confirm } = await modal({ title: '提示', text, cancelText: '不用了', confirmText: '再付一次' })
        if (!confirm) return { status: 'cancel' }
      }
      return payment.pay(popup, { number: enrollment.enrollNo, subject: enrollmentSubjectOf(enrollment), amount, onlineChannelCode })
    },
  }
}
