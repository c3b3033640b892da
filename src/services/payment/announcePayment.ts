/** Reports to the user that a payment has succeeded. The payment stays stored until the user has seen the report. */
import { countUserChange } from '@/api/request'
import { hideToast, toast, type ModalOptions } from '@/platform/dialogs'
import {
  back, formatAddress, pageStack, preloadPage, push, queueModal, redirect, refreshTopPage, relaunch, topPage,
} from '@/platform/pages'
import { toYuan } from '@/utils/money'
import type { PaymentQueries } from './queryPayments'
import { recordEvidence, storeAnnounced, type Payment } from './ledger'
import { buildPaymentResultUrl, paymentPage, type SettledPayment } from './results'

/** One kind of payment: the calls that query its state, and the page that opens after a success. */
export interface PaymentDefinition extends PaymentQueries {
  /** Returns the address of the success page. Without this, the general result page opens. */
  successPage?: (payment: SettledPayment) => string
  /** The success page replaces all open pages. */
  isLastPage?: boolean
  /** Runs after the success page has opened. */
  onPaid?: (payment: SettledPayment) => unknown
}

/** Reports the success with a toast, for pages that stay open after a payment. */
export const showPaidToast = () => toast({ text: '支付成功', icon: 'success' })

const addressOf = ({ successPage }: PaymentDefinition, payment: SettledPayment) =>
  successPage?.(payment) || buildPaymentResultUrl({ ...payment, status: 'success' })

/** Loads the success page before the user pays, because a user who doesn't see this page after the payment might pay twice. */
export const preloadSuccessPage = (definition: PaymentDefinition, payment: Omit<SettledPayment, 'outTradeNo'>) =>
  preloadPage(addressOf(definition, { ...payment, outTradeNo: '' }))

/** Closes the provider's page if it is still open. */
export const closePaymentPage = () => topPage()?.path === paymentPage ? back() : undefined

/** Opens an address, by default in place of the present page. If that fails, as with a tab, the new page replaces all pages. */
export const openInPlace = (address: string, open: typeof redirect | typeof push = redirect) =>
  open(address).catch(() => relaunch(address))

/** Shows a message. Returns nothing if the user has left the page before they could read it. */
const showMessage = (options: ModalOptions) => queueModal(modal => modal({ showCancel: false, confirmText: '知道了', ...options }))

/** Opens the success page, and returns whether it has opened. */
export async function openSuccessPage(definition: PaymentDefinition, payment: SettledPayment) {
  // Removes the message of an earlier failure.
  hideToast()
  try {
    await closePaymentPage()
    const address = addressOf(definition, payment)
    await openInPlace(address, definition.isLastPage ? relaunch : payment.replaceCurrentPage === false ? push : redirect)
    await definition.onPaid?.(payment)
    return true
  } catch {
    // The page couldn't be loaded. This message shows the success without loading a file.
    hideToast()
    await showMessage({ title: '支付成功', text: '页面暂时打不开，请勿重复支付，稍后可在订单中查看' })
    return false
  }
}

/** How the success of a payment shows on a page. */
export interface SuccessDisplay {
  /** The page stays open after the payment, and a toast reports the success. */
  staysOpen?: boolean
  /** Whether the payment is for another order than the one on the page. */
  isOther?: (payment: Payment) => boolean
}

/** Reports that another order is paid. The page stays open, unless the user wants to see that order. */
export async function announceOtherPayment(definition: PaymentDefinition, payment: SettledPayment) {
  const text = `上一笔 ${toYuan(payment.amount)} 已支付成功`
  const answer = await showMessage({ text, showCancel: true, cancelText: '知道了', confirmText: '查看订单' })
  if (!answer?.confirm) return Boolean(answer)
  return openSuccessPage(definition, { ...payment, replaceCurrentPage: false })
}

async function announce(payment: Payment, definition: PaymentDefinition, { staysOpen, isOther }: SuccessDisplay) {
  const { id, number = '', doubled } = payment
  // Data that the app has loaded before the payment may be outdated now.
  countUserChange()
  // If the app reloads right after this report, the browser may go back to one of these pages, where the app reports the success a second
  // time.
  const from = [location.hash, ...[topPage()!, pageStack[0]].map(page => `#${formatAddress(page)}`)]
  const paid = { ...payment, outTradeNo: number }
  if (doubled) {
    if (!await showMessage({ text: '上一笔也支付成功了，如重复支付，请联系客服退款' })) return false
  } else if (isOther?.(payment)) {
    if (!await announceOtherPayment(definition, paid)) return false
  } else if (staysOpen) showPaidToast()
  // If the success page doesn't open, the payment stays stored, and is reported again later.
  else if (!await openSuccessPage(definition, paid)) return false
  recordEvidence(id, 'told', { number })
  storeAnnounced({ payment, from, at: location.hash })
  if (doubled || staysOpen) refreshTopPage()
  return true
}

const running = new Map<string, Promise<boolean>>()
/** Reports a success and returns whether the user has seen the report. Simultaneous calls for one payment share one report. */
export function announcePayment(payment: Payment, definition: PaymentDefinition, display: SuccessDisplay = {}) {
  const { id } = payment
  const run = running.get(id) ?? announce(payment, definition, display).finally(() => running.delete(id))
  running.set(id, run)
  return run
}
