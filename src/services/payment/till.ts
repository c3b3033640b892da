/**
 * A till takes the money for one thing. After a tap on "pay", it finds out what became of the earlier tries, and `rules.ts` decides whether
 * the user may pay again. Then it makes the order and opens the payment app.
 */
import { reactive, ref } from 'vue'
import { ApiError, hideFailure, isUnanswered } from '@/api/failures'
import { forThisUser } from '@/api/token'
import { runNamedTask } from '@/platform/browserTabs'
import { pageDialogs, toast } from '@/platform/dialogs'
import { now } from '@/platform/now'
import { topPage, type Page } from '@/platform/pages'
import { isWeixinMiniProgram } from '@/platform/system'
import { wait } from '@/platform/timers'
import { failureText, readPaidAt, readProviderState, readReason, saysPaid } from './answers'
import { queryPayments, repeatQuery, type FailedTry } from './queryPayments'
import { isMoneyTaken, readPayment, type CreateAnswer } from './createAnswer'
import { findEarlierTries } from './earlierTries'
import { trackLostOrders } from './lostOrders'
import { findWayToPay, type WayToPay } from './wayToPay'
import { beginPayment, nameOfCall, findPayment, recordEvidence, storeReportedFailure } from './ledger'
import type { PaymentChannel } from './paymentChannels'
import type { PaymentDetails } from './results'
import { canCancel, isResultUnknown } from './rules'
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
  number?: string
  payBalance?: (way: { payChannel: number, channelCode: string }) => Promise<CreateAnswer>
  /** The reason why the user can't pay from the balance. */
  balanceRefusal?: string
  createOrder?: (request: CreatePayment) => Promise<CreateAnswer>
  /** True if `createOrder` doesn't send WeChat's login code. For this code, the mini-program may load the app anew. */
  needsNoCode?: boolean
  /** True if `createOrder` sends a coupon. The server keeps the coupon for the new order until that is paid or cancelled. */
  hasCoupon?: boolean
  webviewTitle?: string
  staysOpen?: boolean
  afterPaymentText?: string
}

type PayMethod = Pick<PaymentChannel, 'type' | 'channelCode' | 'payChannel'>
/** After a 401, the app asks the user to sign in, so it shows no other reason. */
const reasonOf = (error: unknown) => (error as Partial<ApiError>).code === 401 ? '' : failureText(error)
/** The cashier shows why the server has refused a payment, so no other message does. */
function hideRefusal(error: unknown): never {
  if (!isUnanswered(error)) hideFailure(error)
  throw error
}
const wayOf = ({ type }: Pick<PayMethod, 'type'>) => type === 'balance' ? 'balance' : 'app'

export function openTill(
  {
    thing, amount, number, payBalance, balanceRefusal, createOrder, needsNoCode, hasCoupon, webviewTitle, staysOpen, afterPaymentText,
    ...more
  }: Purchase,
  definition: PaymentDefinition,
) {
  const { scene, primaryAction, secondaryAction, retryAction, extra, visit, replaceCurrentPage } = more
  const details: PaymentDetails = { scene, primaryAction, secondaryAction, retryAction, extra, visit, replaceCurrentPage }
  const step = ref<'looking' | 'paying' | 'opening'>()
  const failure = ref('')
  /** Why nobody can pay this order any more. */
  const closedReason = ref('')
  let hasLeft = false
  /** A tap on "pay" and the choice of another method each begin a new run. The app then ignores the calls of the earlier runs. */
  let latestRun = 0
  let latestTryId: string | undefined
  const { payments, paid, isPaid, isSameUser, isOver, queryAll, settleEarlierTries, mustWait, hint, explainWait } =
    findEarlierTries(thing, definition, {
      number, isDone: () => hasLeft || Boolean(closedReason.value), onFailures: handleFailures, cancelsOpen: !number,
    })
  const { noteCall, noteRefusal, forgetCall, cancelLostOrders } = trackLostOrders(thing, details, definition)

  function handleFailures(ends: FailedTry[]) {
    for (const end of ends.filter(({ payment }) => number === undefined || payment.number === number)) {
      closedReason.value ||= end.closedReason
      if (!end.reason) continue
      showReason(end.reason, end.isRefusal)
      if (hasLeft && failure.value && !isPaid()) toast(failure.value)
    }
  }
  /** The text "no money was taken" is added only if no other try has an unknown result. */
  function showReason(reason: string, isRefusal = true) {
    if (!reason) return
    if (payments.value.some(({ stage }) => stage !== 'paid')) toast(reason)
    else failure.value = isRefusal && !saysPaid(reason) ? `${reason}，没有扣款` : reason
  }

  async function callServer({ type, channelCode, payChannel }: PayMethod, page: Page | undefined, onCall: () => void) {
    if (wayOf({ type }) === 'balance') {
      // Elsewhere the cashier's button shows that the payment is running.
      const hideLoading = isWeixinMiniProgram ? pageDialogs(page).showLoading('支付中...') : undefined
      return payBalance!({ payChannel, channelCode }).finally(hideLoading).catch(hideRefusal)
    }
    const create = forThisUser(createOrder!)
    // The mini-program may reload the app for this code, so the phone notes the call only after that.
    const request: CreatePayment = isWeixinMiniProgram
      ? { platform: 'mp-weixin', payChannelCode: channelCode, code: needsNoCode ? undefined : await getLoginCode() }
      : { platform: 'app', payChannelCode: channelCode }
    onCall()
    return create(request).catch(hideRefusal)
  }

  /** If the server's answer gets lost, the app finds the new order because its number isn't among these. */
  async function listNumbersBefore() {
    const orders = number ? undefined : await definition.listOrders?.(details)
    return orders?.map(({ number }) => number)
  }

  async function createAndPay(method: PayMethod, page: Page | undefined, isCurrent: () => boolean) {
    const way = wayOf(method)
    const payment = { ...details, payChannel: method.channelCode }
    if (!staysOpen) await preloadSuccessPage(definition, payment)
    if (isOver()) return
    await cancelLostOrders()
    const before = way === 'balance' ? await listNumbersBefore() : undefined
    if (isOver() || !isCurrent()) return
    failure.value = ''
    const id = latestTryId = beginPayment({ ...payment, thing, amount, way, number, ...(before && { before }) })
    let time = 0
    try {
      const answer = await callServer(method, page, () => {
        if (hasCoupon) noteCall(time = now())
      })
      const created = readPayment(answer)
      const order = { number: number || created.number || undefined }
      if (isMoneyTaken(answer, way === 'balance')) {
        recordEvidence(id, 'paid', { ...order, paidAt: readPaidAt(answer.data) })
        return forgetCall(time)
      }
      if (way === 'balance') throw new ApiError({ msg: readReason(answer.data, '余额支付失败') })
      const payInApp = findWayToPay(created, method.type, webviewTitle) ?? (() => checkWithoutWay(answer))
      // An earlier try may have succeeded while the server prepared this one.
      if (payments.value.some(isResultUnknown)) await queryAll()
      const isStillWanted = !isOver() && topPage() === page && isCurrent()
      if (isStillWanted && recordEvidence(id, 'opening', order)?.stage === 'opened') {
        forgetCall(time)
        return await payOutside(id, payInApp)
      }
      // The user has paid, left or chosen another method during the call.
      recordEvidence(id, 'unanswered')
      if (!number) await cancelNewOrder(payment, order.number, time)
    } catch (error) {
      if (time && !isUnanswered(error)) noteRefusal(time)
      handleFailedCall(id, error)
    }
  }

  async function cancelNewOrder(payment: PaymentDetails, number: string | undefined, time: number) {
    if (!number || !isSameUser()) return
    const isAnswered = await definition.onCancelOrder?.({ ...payment, number }).then(() => true, error => !isUnanswered(error))
    if (isAnswered) forgetCall(time)
  }

  function handleFailedCall(id: string, error: unknown) {
    const reason = reasonOf(error)
    if (hasLeft && isSameUser()) void cancelLostOrders()
    if (!recordEvidence(id, isUnanswered(error) ? 'unanswered' : 'refused', { reason })) showReason(reason)
  }

  async function checkWithoutWay(answer: CreateAnswer) {
    const failed = isWeixinMiniProgram ? '无法识别支付参数，请重试' : '未获取到有效的通联支付参数'
    if (readProviderState(answer)?.status !== 'paid') throw new ApiError({ msg: readReason(answer.data, failed) })
  }

  async function payOutside(id: string, pay: WayToPay) {
    let isAway = true
    const found = repeatQuery(queryAll, () => isAway && !isOver() && Boolean(findPayment(id)))
      // If the query finds a failure first, WeChat gets one more second to report the reason.
      .then(() => isPaid() ? undefined : wait(1000))
    const refusal = await Promise.race([pay(found, () => void recordEvidence(id, 'taken')), found]).then(() => undefined, failureText)
    isAway = false
    if (!isSameUser()) return
    if (refusal) storeReportedFailure(id, refusal)
    await closePaymentPage()
    const payment = findPayment(id)
    if (refusal && payment) handleFailures(await queryPayments([payment], definition, { cancelsOpen: !number || isWeixinMiniProgram }))
    if (refusal && !findPayment(id) && !isPaid()) showReason(refusal)
  }

  /**
   * `hasHint` means that the page already tells the user about earlier payments without a result. Their tap then means that they want to
   * pay the same order again, and no question shows.
   */
  async function pay(method: PayMethod, { prove: askPassword = async () => true, hasHint = false } = {}) {
    if (step.value || isOver()) return
    const page = topPage()
    const way = wayOf(method)
    if (way === 'balance' && balanceRefusal) return void (failure.value = balanceRefusal)
    const run = ++latestRun
    const isCurrent = () => run === latestRun
    step.value = 'looking'
    try {
      if (!await settleEarlierTries(page, way, hasHint)) return
      step.value = way === 'balance' ? 'paying' : 'opening'
      if (way === 'balance' && !(await askPassword() && await settleEarlierTries(page, way, hasHint))) return
      await runNamedTask(nameOfCall(thing), () => createAndPay(method, page, isCurrent))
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
    latestRun++
    step.value = undefined
    dropCall()
  }
  const dropCall = () => void (latestTryId && recordEvidence(latestTryId, 'unanswered'))

  /** An unpaid order is cancelled if possible, so that its coupon is available for the next order. */
  async function leave() {
    if (hasLeft) return
    hasLeft = true
    if (!isSameUser()) return
    dropCall()
    void cancelLostOrders()
    if (!isPaid() && definition.onCancelOrder && payments.value.some(canCancel)) await queryAll({ cancelsOpen: true })
  }

  function watch() {
    let isWanted = true
    void repeatQuery(queryAll, () => isWanted && !isOver() && payments.value.some(isResultUnknown))
    return () => void (isWanted = false)
  }

  return reactive({
    payments, step, failure, closedReason, paid, pay, stopWaiting, leave, isPaid, isOver, watch, explainWait,
    mustWait: (method?: PayMethod) => mustWait(method && wayOf(method)),
    hint: (method?: PayMethod) => (payments.value.some(canCancel) && afterPaymentText) || hint(method && wayOf(method)),
  })
}
export type Till = ReturnType<typeof openTill>
