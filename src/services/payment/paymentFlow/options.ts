import type { ApiResult } from '@/api/request'
import type { PaymentAnswer } from './answers'
import type { ResultActions, SuccessTarget } from './results'

/** Asks the server to begin a payment. */
export interface CreatePayment {
  platform: 'app' | 'mp-weixin'
  /** How the user pays: "WECHAT", "ALIPAY", … */
  payChannelCode: string
  /** WeChat's login code, in the mini-program only. */
  code?: string
}

/** An order whose payment is asked for or given up, with what else was kept of it. */
export interface AskedPayment {
  outTradeNo: string
  extra?: Record<string, unknown>
  /** As long as only the server knows its number: the user's orders that were there before it. */
  before?: string[]
  [field: string]: unknown
}

/** How an order is paid online, and where that leads. */
export interface OnlinePaymentOptions {
  /** Begins the payment; its whole answer is needed. */
  createOrder: (request: CreatePayment) => Promise<ApiResult>
  /** Tells whether an order is paid. A rejection says nothing about it. */
  queryOrder: (payment: AskedPayment) => Promise<PaymentAnswer>
  /** Gives up an order that isn't paid; the whole answer is needed. */
  onCancelOrder?: (payment: AskedPayment) => Promise<Partial<ApiResult> | void>
  /**
   * The order, when it exists before its payment. The payment goes by this number, whatever number the provider gives
   * it, and what an earlier try left open is taken up again only for the same order.
   */
  orderId?: string
  /**
   * For what is ordered by paying for it: the numbers of the user's orders that could be this one. A new one among them is
   * it when the answer that had its number is lost.
   */
  listOrders?: (payment: Pick<AskedPayment, 'extra'>) => Promise<string[]>
  /**
   * For what can be bought only once, and has no order before: tells after a refusal whether it is paid by now. Somebody
   * else may have done that.
   */
  querySubject?: (payment: Pick<AskedPayment, 'extra'>) => Promise<PaymentAnswer>
  /** Where a payment is kept that may finish outside the app. */
  pendingKey?: string
  /** Where a paid order leads; without it, to the result page. */
  successRedirect?: SuccessTarget
  /** The buttons of the result page. */
  resultActions?: ResultActions
  /** Comes back to `successRedirect` unchanged, on every road and after a restart. */
  extra?: Record<string, unknown>
  /** The address of the page on which it begins. */
  begunOn?: string
  /** The scene of the result page. */
  scene?: 'order' | 'recharge' | 'generic'
  /** Yuan. */
  amount?: number
  /** The channel code with which the payment begins. */
  payChannel?: string
  /** Whether the page of a success takes the place of the one shown. */
  replaceCurrentPage?: boolean
  webviewTitle?: string
  pollInterval?: number
  pollTimeout?: number
}
