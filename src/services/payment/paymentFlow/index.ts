/**
 * The road of a payment, from its creation to the page that tells how it ended. Features take money through
 * `unifiedPayment`; here is what they share with it: reading answers, payments left open, the result page.
 */
export {
  closedReason, closedState, failureText, getPaidAt, getPayFailReason, isPaymentFailed, isPaymentSuccess, paymentStatus,
  payState, toCardOrderPayState, toServiceOrderPayState, type OrderPayState, type PaymentAnswer,
} from './answers'
export { extractPaymentPayload, parsePaymentPayload } from './createAnswer'
export type { AskedPayment, CreatePayment, OnlinePaymentOptions } from './options'
export {
  clearPendingPayment, DEFAULT_PENDING_KEY, getPendingPayment, type PendingPayment,
} from './pending'
export { recoverPendingPayment, type Recovery, type RecoveryOptions } from './recovery'
export {
  buildPaymentResultUrl, describePayment, openPaymentResult, redirectPaymentSuccess,
  type PaymentResult, type ResultActions, type SettledPayment, type SuccessTarget,
} from './results'
export { startOnlinePayment } from './online'
