/** What the app stores of a payment for its result, and the address of the page that shows the result. */
import { homePath } from '@/platform/pages'

export const homeAddress = `/${homePath}`
const resultPath = 'pagesSub/pay/paymentResult'
export const paymentPage = 'pagesSub/pay/paymentWebview'

export interface ResultActions {
  primaryAction?: string
  secondaryAction?: string
  retryAction?: string
}

export interface PaymentDetails extends ResultActions {
  scene?: 'order' | 'recharge' | 'generic'
  payChannel?: string
  paidAt?: string
  /** Further data that the feature needs after the payment. */
  extra?: Record<string, unknown>
  /** The id of the user's visit to the page on which the payment began. */
  visit?: string
  /** With false, the success page opens on top of the present page. */
  replaceCurrentPage?: boolean
}

/** An order whose payment the app asks for, queries or reports. */
export interface PaymentOrder extends PaymentDetails {
  /** The order's number. Some servers call it `orderId` or `outTradeNo`. */
  number: string
  /** Yuan. */
  amount?: number | string
}

export interface PaymentResult extends Partial<PaymentOrder> {
  status?: 'success' | 'fail' | 'pending' | 'cancel'
  failReason?: string
}

export function buildPaymentResultUrl(result: PaymentResult = {}) {
  const { extra = {} } = result
  const query = {
    status: result.status ?? 'pending',
    scene: result.scene ?? 'generic',
    amount: result.amount,
    outTradeNo: result.number,
    payChannel: result.payChannel ?? 'WECHAT',
    failReason: result.failReason,
    paidAt: result.paidAt,
    primaryAction: result.primaryAction,
    secondaryAction: result.secondaryAction ?? homeAddress,
    retryAction: result.retryAction,
    extra: JSON.stringify(extra),
  }
  const pairs = Object.entries(query).map(([key, value]) => `${key}=${encodeURIComponent(String(value ?? ''))}`)
  return `/${resultPath}?${pairs.join('&')}`
}
