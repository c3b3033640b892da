/** Tells the user that a payment has succeeded, and opens the page that shows it. */
import { countNewRecord, countUserChange } from '@/api/userChanges'
import { hideToast, toast, type ModalOptions } from '@/platform/dialogs'
import {
  back, formatAddress, pageStack, parseAddress, preloadPage, push, queueModal, redirect, refreshTopPage, relaunch, topPage,
} from '@/platform/pages'
import { toYuan } from '@/utils/money'
import type { PaymentQueries } from './queryPayments'
import { isRecent, paymentsFor, recordEvidence, storeTold, type Payment } from './ledger'
import { buildPaymentResultUrl, paymentPage, type PaymentOrder } from './results'
import type { PaymentOutcome } from './types'
import { forgetOrder } from './unpaidOrders'

export interface PaymentDefinition extends PaymentQueries {
  /** The kind of the order in `unpaidOrders.ts`. Only needed if it isn't the name of the payment. */
  orderKindOf?: (payment: PaymentOrder) => string
  successPage?: (payment: PaymentOrder) => string
  isLastPage?: boolean
  /** Shows a message if the success page doesn't say that the user has paid. */
  toastSuccess?: (payment: PaymentOrder) => unknown
  onPaid?: (payment: PaymentOrder) => unknown
}

export const showPaidToast = () => toast({ text: '支付成功', icon: 'success' })

/** Payment apps have a message of their own. */
export function showBalanceToast(outcome?: PaymentOutcome) {
  if (outcome?.isFromBalance) showPaidToast()
}

const addressOf = ({ successPage }: PaymentDefinition, payment: PaymentOrder) =>
  successPage?.(payment) || buildPaymentResultUrl({ ...payment, status: 'success' })

/** A user who doesn't see the success page might pay twice, so the page loads before the payment. */
export const preloadSuccessPage = (definition: PaymentDefinition, payment: Omit<PaymentOrder, 'number'>) =>
  preloadPage(addressOf(definition, { ...payment, number: '' }))

export const closePaymentPage = () => topPage()?.path === paymentPage ? back() : undefined

/** A tab can't replace a single page, so it replaces all pages. */
export const openInPlace = (address: string, open: typeof redirect | typeof push = redirect) =>
  open(address).catch(() => relaunch(address))

/** Returns nothing if the user hasn't tapped a button, because they may have pressed "back" just as the message opened. */
async function showMessage(options: ModalOptions) {
  const answer = await queueModal(modal => modal({ showCancel: false, confirmText: '知道了', ...options }))
  return answer?.isDismissed ? undefined : answer
}

function isOpen(address: string) {
  const { path, query } = parseAddress(address)
  const top = topPage()
  return top?.path === path && Object.entries(query).every(([name, value]) => top.query[name] === value)
}

/** If the success `isOld`, the order's own page opens in place of the success page. */
export async function openSuccessPage(definition: PaymentDefinition, payment: PaymentOrder, isOld = false) {
  hideToast()
  try {
    await closePaymentPage()
    const address = isOld && payment.primaryAction || addressOf(definition, payment)
    if (isOld && isOpen(address)) refreshTopPage()
    else await openInPlace(address, definition.isLastPage ? relaunch : payment.replaceCurrentPage === false ? push : redirect)
    if (!isOld) definition.toastSuccess?.(payment)
    await definition.onPaid?.(payment)
    return true
  } catch {
    hideToast()
    await showMessage({ title: '支付成功', text: '页面暂时打不开，请勿重复支付' })
    return false
  }
}

export interface SuccessDisplay {
  staysOpen?: boolean
  /** Whether the payment is for another order than the one on the page. */
  isOther?: (payment: Payment) => boolean
  /** The page shows whether its orders are paid, so it says nothing about a success that is no news. */
  showsState?: boolean
}

export async function announceOtherPayment(definition: PaymentDefinition, payment: PaymentOrder, isOld = false) {
  const text = `上一笔 ${toYuan(payment.amount)} 已支付成功`
  const answer = await showMessage({ text, showCancel: true, cancelText: '知道了', confirmText: '去查看' })
  if (!answer?.confirm) return Boolean(answer)
  return openSuccessPage(definition, { ...payment, replaceCurrentPage: false }, isOld)
}

/** `kind` is the name of the payment. */
export const forgetPaidOrder = (kind: string, { orderKindOf = () => kind }: PaymentDefinition, payment: PaymentOrder) =>
  forgetOrder(orderKindOf(payment), [payment.number])

async function announce(payment: Payment, definition: PaymentDefinition, { staysOpen, isOther, showsState }: SuccessDisplay) {
  const { id, thing, number = '', doubled } = payment
  const paid = { ...payment, number }
  function noteTold() {
    recordEvidence(id, 'told', { number })
    forgetPaidOrder(thing.split(':')[0], definition, paid)
  }
  // An hour after a payment began, its success is no news any more.
  const isOld = !isRecent(payment)
  if (isOld && showsState && !doubled) {
    // Otherwise, the user would only read that the other payment has succeeded too.
    if (paymentsFor(payment.thing).length > 1) showPaidToast()
    await definition.onPaid?.(paid)
    noteTold()
    refreshTopPage()
    return true
  }
  // Data that the app has loaded before the payment may be outdated now.
  countUserChange()
  countNewRecord()
  // After a reload, the browser may go back to one of these pages, where the app must not report the success again.
  const from = [location.hash, ...[topPage()!, pageStack[0]].map(page => `#${formatAddress(page)}`)]
  if (doubled) {
    if (!await showMessage({ text: '上一笔也支付成功了，如重复支付，请联系客服退款' })) return false
  } else if (isOther?.(payment)) {
    if (!await announceOtherPayment(definition, paid, isOld)) return false
  } else if (staysOpen) showPaidToast()
  else if (!await openSuccessPage(definition, paid, isOld)) return false
  noteTold()
  storeTold({ payment, from, at: location.hash })
  if (doubled || staysOpen) refreshTopPage()
  return true
}

const running = new Map<string, Promise<boolean>>()
export function announcePayment(payment: Payment, definition: PaymentDefinition, display: SuccessDisplay = {}) {
  const { id } = payment
  const run = running.get(id) ?? announce(payment, definition, display).finally(() => running.delete(id))
  running.set(id, run)
  return run
}
