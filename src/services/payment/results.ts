/** The page that tells how a payment ended, unless the order's own feature has one. */
import { homePath } from '@/platform/pages'

export const homeAddress = `/${homePath}`
const resultPath = 'pagesSub/pay/paymentResult'
/** Shows the address of a provider. */
export const paymentPage = 'pagesSub/pay/paymentWebview'

export interface ResultActions {
  /** Addresses of the result page's buttons: what was bought, the way home, and another try. */
  primaryAction?: string
  secondaryAction?: string
  retryAction?: string
}

/** What the phone keeps of a payment for its end. */
export interface PaymentDetails extends ResultActions {
  /** Chooses the result page's texts. */
  scene?: 'order' | 'recharge' | 'generic'
  /** A channel code. */
  payChannel?: string
  paidAt?: string
  /** What the feature that sells wants back, unchanged, whatever road the payment took. */
  extra?: Record<string, unknown>
  /** The visit to the page on which it began. */
  visit?: string
  /** False opens the page of a success over the one shown. */
  replaceCurrentPage?: boolean
}

/** An order whose payment is asked for, given up or told. */
export interface SettledPayment extends PaymentDetails {
  outTradeNo: string
  /** Yuan. */
  amount?: number | string
}

export interface PaymentResult extends Partial<SettledPayment> {
  status?: 'success' | 'fail' | 'pending' | 'cancel'
  failReason?: string
}

export function buildPaymentResultUrl(result: PaymentResult = {}) {
  const { extra = {} } = result
  const query = {
    status: result.status ?? 'pending',
    scene: result.scene ?? 'generic',
    amount: result.amount,
    outTradeNo: result.outTradeNo,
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
