/** The server gives each payment an order number, which differs from the enrolment's number. */
import { isUnanswered } from '@/api/request'
import {
  cancelPendingChildcareEnrollmentPay, createChildcareEnrollmentPay, getChildcareEnrollment, queryChildcareEnrollmentPay,
  type ChildcareEnrollment,
} from './api/childcare'
import { getStorage, setStorage } from '@/platform/storage'
import { userKey } from '@/store/userKey'
import { asRecord } from '@/utils/shapes'
import { closed, readPayStatus, readProviderState } from '@/services/payment/answers'
import { readPayment } from '@/services/payment/createAnswer'
import { defineOrderPayment } from '@/services/payment/definePayment'
import { refusedOrders } from '@/services/payment/refusedOrders'
import { feeOf } from './records'

/** The phone stores the order numbers, because the app may restart during a payment. */
const orderCodes = () => asRecord<Record<string, string>>(getStorage(userKey('childcareOrders')))
function keepOrderCode(enrollNo: string, orderCode?: string) {
  const others = Object.entries(orderCodes()).filter(([other]) => other !== enrollNo).slice(-9)
  setStorage(userKey('childcareOrders'), Object.fromEntries(orderCode ? [...others, [enrollNo, orderCode]] : others))
}

/** Also loads the enrolment, because it may have been paid on another phone. */
export async function queryEnrollmentPayment({ outTradeNo: enrollNo }: { outTradeNo: string }) {
  const orderCode = orderCodes()[enrollNo]
  const order = orderCode ? readProviderState(await queryChildcareEnrollmentPay(orderCode)) : undefined
  if (order?.status === 'paid') return order
  const { payStatus, payTime, status } = await getChildcareEnrollment(enrollNo, { quiet: true })
  const state = readPayStatus(payStatus, payTime)
  if (status === '04' && payStatus !== '3') return closed()
  return state.status === 'paid' ? state : order ?? state
}

export const refusedEnrollments = refusedOrders('enrollment')

const enrollmentPage = (enrollNo: string) => `/pagesChildcare/pages/enrollment-success?enrollNo=${encodeURIComponent(enrollNo)}`

export const useChildcarePayment = defineOrderPayment<{ subject: string }>('childcare-enrollment', {
  scene: 'childcare',
  webviewTitle: '托育报名支付',
  async pay({ orderId: enrollNo }, { channelCode }, code) {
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
  async onCancelOrder({ outTradeNo: enrollNo }) {
    const orderCode = orderCodes()[enrollNo]
    return orderCode ? cancelPendingChildcareEnrollmentPay(orderCode) : undefined
  },
  successPage: ({ outTradeNo }) => enrollmentPage(outTradeNo),
  resultActions: enrollNo => ({
    primaryAction: enrollmentPage(enrollNo),
    secondaryAction: '/pagesChildcare/pages/index',
    retryAction: '/pagesChildcare/pages/my-records?tab=enrollment',
  }),
})

type PaymentCheck = Pick<ReturnType<typeof useChildcarePayment>, 'isReportedPaid'>
/** The server may say "unpaid" for some seconds after a payment. */
export const withReportedPayment = (enrollment: ChildcareEnrollment, { isReportedPaid }: PaymentCheck) =>
  isReportedPaid(enrollment.enrollNo) && enrollment.payStatus === '1' ? { ...enrollment, payStatus: '3' } : enrollment

export const enrollmentSubjectOf = ({ className, babyName }: Pick<ChildcareEnrollment, 'className' | 'babyName'>) =>
  `${className}:${babyName}`
export const toChildcarePayment = (enrollment: ChildcareEnrollment) =>
  ({ orderId: enrollment.enrollNo, subject: enrollmentSubjectOf(enrollment), amount: feeOf(enrollment) })
