/** The address and the data of the page that shows the result of a payment. */
import { homePath } from '@/platform/pages'

export const homeAddress = `/${homePath}`
const resultPath = 'pagesSub/pay/paymentResult'
/** The path of the app's page in which a provider's payment page opens. */
export const paymentPage = 'pagesSub/pay/paymentWebview'

export interface ResultActions {
  /** The addresses that the result page's buttons open: the order, the home page, and another try. */
  primaryAction?: string
  secondaryAction?: string
  retryAction?: string
}

/** The data that the app needs to report the result of a payment. The phone stores it until then. */
export interface PaymentDetails extends ResultActions {
  /** Chooses the result page's texts. */
  scene?: 'order' | 'recharge' | 'generic'
  /** The code of the payment channel, such as "WECHAT". */
  payChannel?: string
  paidAt?: string
  /** Data that the feature gets back unchanged after the payment. */
  extra?: Record<string, unknown>
  /** The id of the user's visit to the page on which the payment began. */
  visit?: string
  /** By default the success page replaces the page shown. With false it opens on top of that page. */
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
