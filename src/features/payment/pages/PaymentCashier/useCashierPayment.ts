/*
 * Runs a payment from the tap on the pay button to the event for the opener. `pay` creates the
 * payment, and `continuePayment` either shows a result at once or stores the payment and opens the
 * payment page. When the cashier shows again, `checkPending` queries until the result is known or
 * time is up. `showResult` only fills the notice; the opener hears of it when `closeNotice` runs,
 * or gets 'paymentBack' when the page goes away. `pending`, `result` and `isReported` tie these
 * steps together.
 */
import { computed, onScopeDispose, ref, shallowRef, type ShallowRef } from 'vue'
import type { Notice } from '@/features/payment/parts/PaymentNotice.vue'
import { pageDialogs, toast } from '@/platform/dialogs'
import { lifecycle } from '@/platform/lifecycle'
import { now } from '@/platform/now'
import { back, onPageShow, parseAddress, push, topPage, usePage } from '@/platform/pages'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { wait } from '@/platform/timers'
import type { PaymentChannel } from '@/services/payment/paymentChannels'
import { failureText, firstText } from '@/services/payment/answers'
import { fieldsOf, isCashierFailed, isCashierPaid, toResult, type Fields } from './answers'
import type { PaymentCashierTerms } from './terms'

/** In ms. */
const timeForResult = 30000

interface Pending extends Fields { outTradeNo: string, createdAt: number }

/** The page that has opened the cashier gets exactly one event about the result. */
export function useCashierPayment(terms: Readonly<ShallowRef<PaymentCashierTerms>>) {
  const { openerChannel } = usePage()
  const { showLoading } = pageDialogs()
  const launching = ref(false)
  const checking = ref(false)
  const notice = shallowRef<Notice>()
  let result: Fields = {}
  let isReported = false
  let { outTradeNo } = terms.value

  /** A stored payment without an order number is ignored, because the app can't query its result. */
  const stored = getStorage<Pending>(terms.value.pendingStorageKey) || undefined
  // The order number is checked here once. Payments begun later may lack one, which `queryResult`
  // handles.
  let pending = stored?.outTradeNo ? stored : undefined
  // A stored payment older than the limit, by default 300000 ms or five minutes. It is the same
  // object as `pending`, so `pending === oldPayment` tells whether the old payment is still the
  // current one.
  const oldPayment = pending && now() - pending.createdAt > terms.value.pendingExpireMs ? pending : undefined
  function dropPending() {
    pending = undefined
    if (terms.value.pendingStorageKey) removeStorage(terms.value.pendingStorageKey)
  }

  // Has to read the order number from `pending` before `dropPending` clears it. The payment is
  // finished here, so a later page show doesn't query it again.
  function showResult(state: 'paid' | 'failed', answer?: unknown) {
    const { outTradeNo: number, failReason } = result = toResult(answer, pending?.outTradeNo, outTradeNo)
    dropPending()
    notice.value = state === 'paid'
      ? { state, text: number ? `订单${number}已完成支付` : '支付已完成' }
      : { state, text: failReason || '未查询到支付成功结果，请稍后重试' }
  }

  async function pay(method: PaymentChannel) {
    const { amount, createAlipayPayment, createWechatPayment, createBalancePayment } = terms.value
    const functions = new Map([['alipay', createAlipayPayment], ['wechat', createWechatPayment], ['balance', createBalancePayment]])
    const create = functions.get(method.type)
    // The opener may offer a method without the function which creates its payment.
    if (!create) return toast('缺少支付提交方法')
    launching.value = true
    try {
      // Inside the `try`, so that an error while storing the payment also ends in a toast and
      // `launching` is reset.
      continuePayment(await create({ amount, paymentMethod: method }), method)
    } catch (error) {
      toast(failureText(error, '支付发起失败，请重试'))
    } finally {
      launching.value = false
    }
  }

  function continuePayment(answer: object | undefined, paymentMethod: PaymentChannel) {
    const { amount, pendingStorageKey, paymentWebviewPath, webviewTitle } = terms.value
    // Both levels are merged, because the address may stand beside `data`: `{ paymentUrl, data: {
    // channel: 'H5' } }` keeps its `paymentUrl`, which `fieldsOf` alone would lose.
    const fields: Fields = { ...answer, ...fieldsOf(answer) }
    outTradeNo = firstText(fields.outTradeNo, terms.value.outTradeNo)
    // The balance needs no payment page and no query: an answer that doesn't say failed counts as
    // paid. A rejected request doesn't get here, it ends as a toast in `pay`.
    if (paymentMethod.type === 'balance') return showResult(isCashierFailed(answer) ? 'failed' : 'paid', answer)
    // An order may be settled without a payment page, for example if it costs nothing.
    if (isCashierPaid(answer)) return showResult('paid', answer)
    const url = firstText(fields.paymentUrl)
    if (!url) return toast('支付链接获取失败')
    // Set before the payment page opens, because the check on the way back finds the payment only
    // through `pending`. The stored copy lets a later visit find it too.
    pending = { ...fields, amount, outTradeNo, paymentMethod, createdAt: now() }
    if (pendingStorageKey) setStorage(pendingStorageKey, pending)
    void push(paymentWebviewPath, { title: webviewTitle, url, autoBackOnAppShow: '0' })
  }

  /** A failed query doesn't mean that the payment has failed. */
  async function queryResult() {
    const { queryPaymentResult } = terms.value
    // An old payment gets a deadline of now and is asked about once. Others are asked about every
    // two seconds or so, for up to 30 seconds.
    const deadline = now() + (pending === oldPayment ? 0 : timeForResult)
    while (pending) {
      // A failed query gives `undefined`, which is neither paid nor failed, so the loop goes on.
      // Without an order number or a query function the answer is `paid: false`, which ends it at
      // once as failed.
      const answer = pending.outTradeNo && queryPaymentResult ? await queryPaymentResult(pending).catch(() => undefined) : { paid: false }
      // The page may have closed during the query. The stored payment then stays, so that the next
      // visit can ask again.
      if (isReported) return
      if (isCashierPaid(answer)) return showResult('paid', answer)
      // An old payment that isn't paid is forgotten without a notice, since the user may have come
      // for a new one.
      if (pending === oldPayment) return dropPending()
      if (isCashierFailed(answer) || now() >= deadline) return showResult('failed', answer)
      await wait(2000)
    }
  }
  async function checkPending() {
    // The page can show again while a check still runs; `checking` keeps a second loop from
    // starting beside it.
    if (!terms.value.autoCheckOnShow || !pending || checking.value) return
    checking.value = true
    const hideLoading = showLoading('确认支付结果...')
    await queryResult().finally(hideLoading)
    checking.value = false
  }
  onPageShow(() => void setTimeout(checkPending, 80))

  /** Closes the page from which the payment app was opened. */
  onScopeDispose(lifecycle.on('show', () => {
    // Only the paths are compared, because the open page also has a query. Other pages on top stay
    // open.
    if (topPage()?.path === parseAddress(terms.value.paymentWebviewPath).path) void back()
  }))

  function reportToOpener(name: string, status: string) {
    if (!isReported) openerChannel.emit(name, { status, ...result })
    // Set after the first event. Whatever calls this later, such as the disposal after
    // `closeNotice`, has no effect.
    isReported = true
  }
  onScopeDispose(() => {
    // 'paymentBack' carries the status alone, without the fields of a result.
    result = {}
    reportToOpener('paymentBack', 'back')
  })

  // Reports before `back`, because closing the page disposes the scope, which would otherwise
  // report 'paymentBack' first.
  function closeNotice() {
    if (isReported || !notice.value) return
    if (notice.value.state === 'paid') reportToOpener('paymentSuccess', 'success')
    else reportToOpener('paymentFail', 'fail')
    notice.value = undefined
    void back()
  }

  return { launching, busy: computed(() => launching.value || checking.value), notice, pay, closeNotice }
}
