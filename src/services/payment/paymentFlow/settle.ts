import { getPaidAt, getPayFailReason, paymentStatus, type PaymentAnswer } from './answers'
import { takePendingPayment, type PendingPayment } from './pending'
import { openPaymentResult, redirectPaymentSuccess, type SuccessTarget } from './results'

/** Ends a payment that was left open when the answer decides it, and tells the user unless somebody else has. */
export function settle(key: string, payment: PendingPayment, answer: PaymentAnswer, successRedirect?: SuccessTarget) {
  const status = paymentStatus(answer)
  if (status === 'pending' || !takePendingPayment(key, payment)) return status
  if (status === 'fail') void openPaymentResult({ ...payment, status, failReason: getPayFailReason(answer) })
  else void redirectPaymentSuccess(successRedirect, { ...payment, paidAt: getPaidAt(answer) }, payment.replaceCurrentPage)
  return status
}
