/** A till does the work after a tap on "pay": it queries the earlier tries, calls the server, and opens the payment app. */
import { reactive, ref } from 'vue'
import { forThisUser, isUnanswered, type ApiError } from '@/api/request'
import { toast } from '@/platform/dialogs'
import { topPage } from '@/platform/pages'
import { isWeixinMiniProgram } from '@/platform/system'
import { runNamedTask } from '@/platform/browserTabs'
import { wait } from '@/platform/timers'
import { failureText, readPaidAt, readProviderState, readReason, saysPaid } from './answers'
import { queryPayments, repeatQuery, type FailedTry } from './queryPayments'
import { isSettled, readPayment, type CreateAnswer } from './createAnswer'
import { findEarlierTries } from './earlierTries'
import { findWayToPay, type WayToPay } from './wayToPay'
import { beginPayment, nameOfCall, findPayment, recordEvidence } from './ledger'
import type { PaymentChannel } from './paymentChannels'
import type { PaymentDetails } from './results'
import { canCancel, isOpen } from './rules'
import { closePaymentPage, preloadSuccessPage, type PaymentDefinition } from './announcePayment'
import { getLoginCode } from './weixin'

interface CreatePayment {
  platform: 'app' | 'mp-weixin'
  payChannelCode: string
  /** WeChat's login code, in the mini-program only. */
  code?: string
}

export interface Purchase extends PaymentDetails {
  thing: string
  amount: number
  /** The order's number, if the order exists before its payment. */
  orderId?: string
  payBalance?: (way: { payChannel: number, channelCode: string }) => Promise<CreateAnswer>
  /** The reason why the user can't pay from the balance. */
  balanceRefusal?: string
  createOrder?: (request: CreatePayment) => Promise<CreateAnswer>
  webviewTitle?: string
  staysOpen?: boolean
  afterPaymentText?: string
}

type PayMethod = Pick<PaymentChannel, 'type' | 'channelCode' | 'payChannel'>
/** After a 401, the app asks the user to sign in, so it shows no other reason. */
const reasonOf = (error: unknown) => (error as Partial<ApiError>).code === 401 ? '' : failureText(error)
const wayOf = ({ type }: Pick<PayMethod, 'type'>) => type === 'balance' ? 'balance' : 'app'

/** Does the work after a tap on "pay": queries earlier payments, calls the server, and opens the payment app. */
export function openTill(
  {
    thing, amount, orderId: givenOrderId, payBalance, balanceRefusal, createOrder, webviewTitle, staysOpen, afterPaymentText, ...more
  }: Purchase,
  definition: PaymentDefinition,
) {
  const { scene, primaryAction, secondaryAction, retryAction, extra, visit, replaceCurrentPage } = more
  const orderId = givenOrderId || undefined
  const details: PaymentDetails = { scene, primaryAction, secondaryAction, retryAction, extra, visit, replaceCurrentPage }
  const step = ref<'looking' | 'paying' | 'opening'>()
  const failure = ref('')
  const closed = ref('')
  let isClosed = false
  /** Choosing another method raises this number, so that the app ignores the running call. */
  let latest = 0
  let latestTryId: string | undefined
  const { payments, paid, isPaid, isSameUser, isOver, queryAll, mayPayNow, mustWait, hint, explainWait } =
    findEarlierTries(thing, definition, {
      orderId, isDone: () => isClosed || Boolean(closed.value), onFailures: handleFailures, cancelsOpen: !orderId,
    })

  function handleFailures(ends: FailedTry[]) {
    for (const end of ends.filter(({ payment }) => orderId === undefined || payment.number === orderId)) {
      closed.value ||= end.closed
      if (!end.reason) continue
      showReason(end.reason, end.isRefusal)
      if (isClosed && failure.value && !isPaid()) toast(failure.value)
    }
  }
  /** The text "no money was taken" is added only if no other try is open. */
  function showReason(reason: string, isRefusal = true) {
    if (!reason) return
    if (payments.value.some(({ stage }) => stage !== 'paid')) toast(reason)
    else failure.value = isRefusal && !saysPaid(reason) ? `${reason}，没有扣款` : reason
  }

  async function callServer({ type, channelCode, payChannel }: PayMethod) {
    if (wayOf({ type }) === 'balance') return payBalance!({ payChannel, channelCode })
    return forThisUser(createOrder!)(isWeixinMiniProgram
      ? { platform: 'mp-weixin', payChannelCode: channelCode, code: await getLoginCode() }
      : { platform: 'app', payChannelCode: channelCode })
  }

  const listOrders = async () => orderId ? undefined : definition.listOrders?.(details)
  /** The orders that existed before a call without an answer. Newer unpaid orders are cancelled, because they may reserve a coupon. */
  let ordersBeforeLostCall: string[] | undefined
  async function cancelLostOrders() {
    const before = ordersBeforeLostCall
    ordersBeforeLostCall = undefined
    const orders = before && definition.onCancelOrder ? await listOrders() ?? [] : []
    const unpaid = orders.filter(({ number, isPaid }) => !isPaid && !before!.includes(number))
    await Promise.all(unpaid.map(({ number }) => definition.onCancelOrder!({ ...details, outTradeNo: number })))
  }

  async function createAndPay(method: PayMethod, isCurrent: () => boolean) {
    const page = topPage()
    const way = wayOf(method)
    const payment = { ...details, payChannel: method.channelCode }
    if (!staysOpen) await preloadSuccessPage(definition, payment)
    if (isOver()) return
    await cancelLostOrders().catch(() => {})
    const orders = await listOrders().catch((error) => { if (way === 'balance') throw error })
    const before = orders?.map(({ number }) => number)
    if (isOver() || !isCurrent()) return
    failure.value = ''
    const id = latestTryId = beginPayment({ ...payment, thing, amount, way, number: orderId, ...(way === 'balance' && { before }) })
    try {
      const answer = await callServer(method)
      const created = readPayment(answer)
      const number = orderId || created.number || undefined
      if (isSettled(answer, way === 'balance')) return void recordEvidence(id, 'paid', { number, paidAt: readPaidAt(answer.data) })
      if (way === 'balance') throw { msg: readReason(answer.data, '余额支付失败') }
      const pay = findWayToPay(created, method.type, webviewTitle) ?? (() => checkWithoutWay(answer))
      // An earlier try may have succeeded while the server prepared this one.
      if (payments.value.some(isOpen)) await queryAll()
      const mayOpen = !isOver() && topPage() === page && isCurrent() && recordEvidence(id, 'opening', { number })?.stage === 'opened'
      if (mayOpen) return await payOutside(id, pay)
      // The new order is cancelled, because the user has paid, left or chosen another method during the call.
      recordEvidence(id, 'unanswered')
      if (!orderId && number && isSameUser()) await definition.onCancelOrder?.({ ...payment, outTradeNo: number }).catch(() => {})
    } catch (error) {
      const reason = reasonOf(error)
      if (way === 'app' && isUnanswered(error)) ordersBeforeLostCall = before
      if (isClosed && isSameUser()) void cancelLostOrders().catch(() => {})
      if (!recordEvidence(id, isUnanswered(error) ? 'unanswered' : 'refused', { reason })) showReason(reason)
    }
  }

  async function checkWithoutWay(answer: CreateAnswer) {
    if (readProviderState(answer)?.status !== 'paid') throw { msg: readReason(answer.data, '未获取到有效的支付参数') }
  }

  async function payOutside(id: string, pay: WayToPay) {
    let isAway = true
    const found = repeatQuery(queryAll, () => isAway && !isOver() && Boolean(findPayment(id)))
      // If the query finds a failure first, WeChat gets one more second to report the reason.
      .then(() => isPaid() ? undefined : wait(1000))
    const refusal = await Promise.race([pay(found, () => void recordEvidence(id, 'taken')), found]).then(() => undefined, failureText)
    isAway = false
    if (!isSameUser()) return
    await closePaymentPage()
    const payment = findPayment(id)
    if (refusal && payment) {
      const options = { reportedFailure: refusal, cancelsOpen: !orderId || isWeixinMiniProgram }
      handleFailures(await queryPayments([payment], definition, options))
    }
    if (refusal && !findPayment(id) && !isPaid()) showReason(refusal)
  }

  /** `hasHint` means that the page already tells the user about earlier payments without a result. */
  async function pay(method: PayMethod, { prove: askPassword = async () => true, hasHint = false } = {}) {
    if (step.value || isOver()) return
    const way = wayOf(method)
    if (way === 'balance' && balanceRefusal) return void (failure.value = balanceRefusal)
    const number = ++latest
    const isCurrent = () => number === latest
    step.value = 'looking'
    try {
      if (!await mayPayNow(way, hasHint)) return
      step.value = way === 'balance' ? 'paying' : 'opening'
      if (way === 'balance' && !(await askPassword() && await mayPayNow(way, hasHint))) return
      await runNamedTask(nameOfCall(thing), () => createAndPay(method, isCurrent))
      if (!isCurrent()) return
      step.value = 'looking'
      if (!isOver()) await queryAll()
    } catch (error) {
      showReason(reasonOf(error))
    } finally {
      if (isCurrent()) step.value = undefined
    }
  }

  /** Works only before the payment app has opened, so the user can't have paid. */
  function stopWaiting() {
    if (step.value !== 'opening') return
    latest++
    step.value = undefined
    stopCalls()
  }
  const stopCalls = () => void (latestTryId && recordEvidence(latestTryId, 'unanswered'))

  /** An unpaid order is cancelled if possible, so that its coupon is available for the next order. */
  async function leave() {
    if (isClosed) return
    isClosed = true
    if (!isSameUser()) return
    stopCalls()
    void cancelLostOrders().catch(() => {})
    if (!isPaid() && definition.onCancelOrder && payments.value.some(canCancel)) await queryAll({ cancelsOpen: true })
  }

  function watch() {
    let isWanted = true
    void repeatQuery(queryAll, () => isWanted && !isOver() && payments.value.some(isOpen))
    return () => void (isWanted = false)
  }

  return reactive({
    payments, step, failure, closed, paid, pay, stopWaiting, leave, isPaid, isOver, watch, explainWait,
    mustWait: (method?: PayMethod) => mustWait(method && wayOf(method)),
    hint: (method?: PayMethod) => (payments.value.some(canCancel) && afterPaymentText) || hint(method && wayOf(method)),
  })
}
export type Till = ReturnType<typeof openTill>
