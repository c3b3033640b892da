/** The page that shows how a payment has ended, unless the order's feature has a page of its own. */
import { homePath } from '@/platform/pages'

export const homeAddress = `/${homePath}`
const resultPath = 'pagesSub/pay/paymentResult'
/** The path of the page that shows a provider's payment page. */
export const paymentPage = 'pagesSub/pay/paymentWebview'

export interface ResultActions {
  /** The addresses that the result page's buttons open: the order, the home page, and another try. */
  primaryAction?: string
  secondaryAction?: string
  retryAction?: string
}

/** The part of a payment that the phone stores until its end. */
export interface PaymentDetails extends ResultActions {
  /** Chooses the result page's texts. */
  scene?: 'order' | 'recharge' | 'generic'
  /** The code of the payment channel, such as "WECHAT". */
  payChannel?: string
  paidAt?: string
  /** Data of the feature that sells the thing. The feature gets it back unchanged when the payment has ended. */
  extra?: Record<string, unknown>
  /** The id of the user's visit to the page on which the payment began. */
  visit?: string
  /** By default the success replaces the page shown. With false it opens on top of that page. */
  replaceCurrentPage?: boolean
}

/** An order and its payment, for the functions that query, cancel or report a payment. */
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
