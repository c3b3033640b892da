/** Pays enrolments in child care. For each payment the server makes an order with its own number. */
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

/** Returns the payment's order number for each enrolment. They are stored on the phone, because the app may restart during a payment. */
const orderCodes = () => asRecord<Record<string, string>>(getStorage(userKey('childcareOrders')))
function keepOrderCode(enrollNo: string, orderCode?: string) {
  const others = Object.entries(orderCodes()).filter(([other]) => other !== enrollNo).slice(-9)
  setStorage(userKey('childcareOrders'), Object.fromEntries(orderCode ? [...others, [enrollNo, orderCode]] : others))
}

/**
 * Loads the state of a payment. It checks the payment started on this phone, and then the enrolment, which may have been paid on
 * another phone. After a failed payment the user can pay again, unless the enrolment was cancelled.
 */
export async function queryEnrollment({ outTradeNo: enrollNo }: { outTradeNo: string }) {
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
  queryOrder: queryEnrollment,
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

/** Returns the enrolment as paid if the app has already told the user so. The server may still say "unpaid" for a moment. */
type PaymentCheck = Pick<ReturnType<typeof useChildcarePayment>, 'isReportedPaid'>
export const latestOf = (enrollment: ChildcareEnrollment, { isReportedPaid }: PaymentCheck) =>
  isReportedPaid(enrollment.enrollNo) && enrollment.payStatus === '1' ? { ...enrollment, payStatus: '3' } : enrollment

/** Returns a key for a child in a class. The app uses it to notice that the same child is being paid for twice. */
export const placeOf = ({ className, babyName }: Pick<ChildcareEnrollment, 'className' | 'babyName'>) => `${className}:${babyName}`
export const toChildcarePayment = (enrollment: ChildcareEnrollment) =>
  ({ orderId: enrollment.enrollNo, subject: placeOf(enrollment), amount: feeOf(enrollment) })
