import { closedReason, firstText, getPaidAt, getPayFailReason, paymentStatus, readAnswer, type PaymentAnswer } from './answers'
import { tellEnd, type PendingPayment } from './pending'
import { leadBack, openPaymentResult, redirectPaymentSuccess, type SuccessTarget } from './results'

/** Ends a payment that was left open when the answer decides it, and tells the user unless somebody else does. */
export function settle(key: string, payment: PendingPayment, answer: PaymentAnswer, successRedirect?: SuccessTarget) {
  const status = paymentStatus(answer)
  if (status === 'success') {
    const paid = { ...payment, outTradeNo: payment.outTradeNo || firstText(readAnswer(answer).outTradeNo), paidAt: getPaidAt(answer) }
    tellEnd(key, payment, () => redirectPaymentSuccess(successRedirect, paid, payment.replaceCurrentPage))
  }
  if (status === 'fail') {
    const reason = closedReason(answer)
    const tell = () => reason ? leadBack(reason) : openPaymentResult({ ...payment, status, failReason: getPayFailReason(answer) })
    tellEnd(key, payment, () => payment.told || tell())
  }
  return status
}
