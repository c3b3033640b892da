/** Telling the user that a payment is paid: once, whoever has learnt it, and until a page has really done so. */
import { countUserChange } from '@/api/request'
import { hideToast, toast, type ModalOptions } from '@/platform/dialogs'
import { askInTurn, back, formatAddress, pageStack, preparePage, push, redirect, relaunch, reportOutdated, topPage } from '@/platform/pages'
import { toYuan } from '@/utils/money'
import type { Questions } from './asking'
import { note, rememberTold, type Payment } from './ledger'
import { buildPaymentResultUrl, paymentPage, type SettledPayment } from './results'

/** How one kind of payment is asked for, and where its success leads. */
export interface Road extends Questions {
  /** The address of the page that tells of it; without it, the result page. */
  successPage?: (payment: SettledPayment) => string
  /** Once it is paid, nothing that lies below that page matters any more. */
  isLastPage?: boolean
  /** What else a success brings. */
  onPaid?: (payment: SettledPayment) => unknown
}

/** For what shows after a success and doesn't say it by itself. */
export const sayPaid = () => toast({ text: '支付成功', icon: 'success' })

const addressOf = ({ successPage }: Road, payment: SettledPayment) =>
  successPage?.(payment) || buildPaymentResultUrl({ ...payment, status: 'success' })

/** Nobody pays before the page of the success is there: without it they would see the form again, and pay once more. */
export const prepareSuccess = (road: Road, payment: Omit<SettledPayment, 'outTradeNo'>) =>
  preparePage(addressOf(road, { ...payment, outTradeNo: '' }))

/** A page of a provider that still shows has nothing more to do. */
export const closePaymentPage = () => topPage()?.path === paymentPage ? back() : undefined

/** Opens an address in place of the page shown, or as it is said; a tab page takes the place of all. */
export const openInstead = (address: string, open: typeof redirect | typeof push = redirect) =>
  open(address).catch(() => relaunch(address))

/** Answers nothing when the user has left the page before they could read it. */
const say = (options: ModalOptions) => askInTurn(modal => modal({ showCancel: false, confirmText: '知道了', ...options }))

/** Leads from the paying page to that of the success, and answers whether that has opened. */
export async function openSuccess(road: Road, payment: SettledPayment) {
  // What went wrong on the way doesn't matter any more.
  hideToast()
  try {
    await closePaymentPage()
    const address = addressOf(road, payment)
    await openInstead(address, road.isLastPage ? relaunch : payment.replaceCurrentPage === false ? push : redirect)
    await road.onPaid?.(payment)
    return true
  } catch {
    // It needs no file.
    hideToast()
    await say({ title: '支付成功', text: '页面暂时打不开，请勿重复支付，稍后可在订单中查看' })
    return false
  }
}

/** Where a success is told. */
export interface Place {
  /** The page shows what is paid for: it stays, and the success is only said. */
  stays?: boolean
  /** It is about something else, which this payment mustn't stand for. */
  isOther?: (payment: Payment) => boolean
}

/** Says that something else is paid, and leaves the page to what it is about, unless the user wants to see that. */
export async function tellBeside(road: Road, payment: SettledPayment) {
  const text = `上一笔 ${toYuan(payment.amount)} 已支付成功`
  const answer = await say({ text, showCancel: true, cancelText: '知道了', confirmText: '查看订单' })
  if (!answer?.confirm) return Boolean(answer)
  return openSuccess(road, { ...payment, replaceCurrentPage: false })
}

async function tell(payment: Payment, road: Road, { stays, isOther }: Place) {
  const { id, number = '', doubled } = payment
  // What was loaded while nobody knew of it is as it was before.
  countUserChange()
  const from = [location.hash, ...[topPage()!, pageStack[0]].map(page => `#${formatAddress(page)}`)]
  const paid = { ...payment, outTradeNo: number }
  if (doubled) {
    if (!await say({ text: '上一笔也支付成功了，如重复支付，请联系客服退款' })) return false
  } else if (isOther?.(payment)) {
    if (!await tellBeside(road, paid)) return false
  } else if (stays) sayPaid()
  // The payment stays until a page has told it.
  else if (!await openSuccess(road, paid)) return false
  note(id, 'told', { number })
  rememberTold({ payment, from, at: location.hash })
  if (doubled || stays) reportOutdated()
  return true
}

const running = new Map<string, Promise<boolean>>()
/** Answers whether a page has told it. */
export function tellPaid(payment: Payment, road: Road, place: Place = {}) {
  const { id } = payment
  const run = running.get(id) ?? tell(payment, road, place).finally(() => running.delete(id))
  running.set(id, run)
  return run
}
