/** Where a payment leads: the result page, or the page that the order's own feature names. */
import { hideToast, toast } from '@/platform/dialogs'
import { back, pageStack, push, redirect, relaunch, topPage } from '@/platform/pages'
import { homePath } from '@/routes'
import type { OnlinePaymentOptions } from './options'

export interface ResultActions {
  /** Addresses of the result page's buttons: what was bought, the way home, and another try. */
  primaryAction?: string
  secondaryAction?: string
  retryAction?: string
}

export interface PaymentResult extends ResultActions {
  status?: 'success' | 'fail' | 'pending' | 'cancel'
  /** Chooses the page's texts. */
  scene?: string
  /** Yuan. */
  amount?: number | string
  outTradeNo?: string
  /** A channel code. */
  payChannel?: string
  failReason?: string
  paidAt?: string
  /** What the feature that sells wants back, unchanged, whatever road the payment took. */
  extra?: Record<string, unknown>
  /** The address of the page on which it began. */
  begunOn?: string
}

export interface SettledPayment extends PaymentResult {
  outTradeNo: string
}

/** An address, or what makes one of the payment, unless it leads on, or tells the success, by itself. */
export type SuccessTarget = string | ((payment: SettledPayment) => string | undefined | void)

export const homeAddress = `/${homePath}`
export const cashierPath = 'pagesSub/pay/paymentAllinpayCashier'
const resultPath = 'pagesSub/pay/paymentResult'
/** What it said is over when there is news of the payment. */
export const isResultShown = () => topPage()?.path === resultPath

/** What an order's payment carries to its end. */
export function describePayment(online: Partial<OnlinePaymentOptions>, outTradeNo: string, payChannel = online.payChannel): SettledPayment {
  const { scene = 'generic', amount = 0, resultActions, extra = {}, begunOn } = online
  return { scene, amount, outTradeNo, payChannel: payChannel ?? 'WECHAT', secondaryAction: homeAddress, ...resultActions, extra, begunOn }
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

/** A page that may show the payment address of a provider. */
export const isWebviewRoute = (route = '') => /webview/i.test(route)

/** Opens an address in place of the page shown or over it; a tab page takes the place of all. */
export const openInstead = (address: string, replace = true) =>
  (replace ? redirect(address) : push(address)).catch(() => relaunch(address)).catch(() => {})

export const openPaymentResult = (result: PaymentResult) => openInstead(buildPaymentResultUrl(result), isResultShown())

/** A payment page that still shows has nothing more to do. */
const closePaymentPage = () => void (pageStack.length > 1 && isWebviewRoute(topPage()?.path) && back())

/** An order that nobody can pay any more shows as such where its payment began. */
export function leadBack(reason: string) {
  closePaymentPage()
  toast(reason)
}

/** Leads from a paid payment to its success page. */
export function redirectPaymentSuccess(target: SuccessTarget | undefined, payment: SettledPayment, replace = true) {
  const paid: SettledPayment = { ...payment, status: 'success' }
  // What went wrong on the way doesn't matter any more.
  hideToast()
  closePaymentPage()
  const address = typeof target === 'function' ? target(paid) : target || buildPaymentResultUrl(paid)
  return address ? openInstead(address, replace || isResultShown()) : undefined
}
