/**
 * Carries out a tap on "pay": queries the earlier tries, calls the service, and opens the payment app. `rules.ts` decides whether the
 * user may pay. The cashier, the popup and pages with payment methods of their own all take money through a till.
 */
import { reactive, ref } from 'vue'
import { forThisUser, isUnanswered, type ApiError } from '@/api/request'
import { toast } from '@/platform/dialogs'
import { topPage } from '@/platform/pages'
import { isWeixinMiniProgram } from '@/platform/system'
import { runNamed } from '@/platform/tabs'
import { wait } from '@/platform/timers'
import { failureText, paidAtIn, readProviderState, reasonIn, saysPaid } from './answers'
import { queryPayments, repeatQuery, type End } from './asking'
import { isSettled, readPayment, type CreateAnswer } from './createAnswer'
import { findEarlierTries } from './earlierTries'
import { findWayToPay, type WayToPay } from './launching'
import { beginPayment, nameOfCall, findPayment, recordEvidence } from './ledger'
import type { PaymentChannel } from './paymentChannels'
import type { PaymentDetails } from './results'
import { canGiveUp, isOpen } from './rules'
import { closePaymentPage, prepareSuccess, type Road } from './telling'
import { getLoginCode } from './weixin'

/** The data with which the server begins a payment. */
interface CreatePayment {
  platform: 'app' | 'mp-weixin'
  /** How the user pays: "WECHAT", "ALIPAY", … */
  payChannelCode: string
  /** WeChat's login code, in the mini-program only. */
  code?: string
}

/** The thing to be paid, and the calls that pay for it. */
export interface Purchase extends PaymentDetails {
  /** Its name, which nothing else has that could be paid. */
  thing: string
  amount: number
  /** The order's number, if the order exists before its payment. */
  orderId?: string
  payBalance?: (way: { payChannel: number, channelCode: string }) => Promise<CreateAnswer>
  /** The reason why the balance isn't accepted, where the user can choose it all the same. */
  noBalance?: string
  createOrder?: (request: CreatePayment) => Promise<CreateAnswer>
  /** The heading of a provider's page. */
  webviewTitle?: string
  /** The page shows what is paid for. */
  stays?: boolean
  /** Tells the user what to do after paying, where only this page can find out that they have paid. */
  afterwards?: string
}

type PayMethod = Pick<PaymentChannel, 'type' | 'channelCode' | 'payChannel'>
/** The reason of a failure. An ended session isn't one: the user is asked to sign in, and pays then. */
const reasonOf = (error: unknown) => (error as Partial<ApiError>).code === 401 ? '' : failureText(error)
const wayOf = ({ type }: Pick<PayMethod, 'type'>) => type === 'balance' ? 'balance' : 'app'

export function openTill(
  { thing, amount, orderId: known, payBalance, noBalance, createOrder, webviewTitle, stays, afterwards, ...more }: Purchase, road: Road,
) {
  const { scene, primaryAction, secondaryAction, retryAction, extra, visit, replaceCurrentPage } = more
  const orderId = known || undefined
  const details: PaymentDetails = { scene, primaryAction, secondaryAction, retryAction, extra, visit, replaceCurrentPage }
  /** The step for which the user is waiting. */
  const step = ref<'looking' | 'paying' | 'opening'>()
  /** The reason why the latest try has failed. */
  const failure = ref('')
  /** The reason why nobody can pay the order any more. */
  const closed = ref('')
  let isLeft = false
  let latest = 0
  /** The id of the try with the latest call. */
  let called: string | undefined
  const { payments, paid, isPaid, isSameUser, isOver, lookUp, isFree, mustWait, hint, whyWait } =
    findEarlierTries(thing, road, { orderId, isDone: () => isLeft || Boolean(closed.value), hear, givesUp: !orderId })

  function hear(ends: End[]) {
    // Other orders for the same thing don't matter here.
    for (const end of ends.filter(({ known }) => orderId === undefined || known.number === orderId)) {
      closed.value ||= end.closed
      if (!end.reason) continue
      tellFailure(end.reason, end.isRefusal)
      // A user who has left the till doesn't see the failure there.
      if (isLeft && failure.value && !isPaid()) toast(failure.value)
    }
  }
  /** Shows why a try has failed. While another try is open, the app can't say that no money was taken. */
  function tellFailure(reason: string, isRefusal = true) {
    if (!reason) return
    if (payments.value.some(({ stage }) => stage !== 'paid')) toast(reason)
    else failure.value = isRefusal && !saysPaid(reason) ? `${reason}，没有扣款` : reason
  }

  /** Calls the service. It takes money from the balance before it answers; otherwise the answer says how a payment app takes it. */
  async function call({ type, channelCode, payChannel }: PayMethod) {
    if (wayOf({ type }) === 'balance') return payBalance!({ payChannel, channelCode })
    return forThisUser(createOrder!)(isWeixinMiniProgram
      ? { platform: 'mp-weixin', payChannelCode: channelCode, code: await getLoginCode() }
      : { platform: 'app', payChannelCode: channelCode })
  }

  const listOrders = async () => orderId ? undefined : road.listOrders?.(details)
  /** The numbers of the user's orders before a call whose answer was lost. Its order can't be paid, but holds a coupon. */
  let beforeLost: string[] | undefined
  async function dropLost() {
    const before = beforeLost
    beforeLost = undefined
    const orders = before && road.onCancelOrder ? await listOrders() ?? [] : []
    const left = orders.filter(({ number, isPaid }) => !isPaid && !before!.includes(number))
    await Promise.all(left.map(({ number }) => road.onCancelOrder!({ ...details, outTradeNo: number })))
  }

  async function take(method: PayMethod, isMeant: () => boolean) {
    const page = topPage()
    const way = wayOf(method)
    const own = { ...details, payChannel: method.channelCode }
    if (!stays) await prepareSuccess(road, own)
    if (isOver()) return
    await dropLost().catch(() => {})
    // The balance pays an order as it is made. If the answer is lost, the new order is the one that isn't in this list.
    const orders = await listOrders().catch((error) => { if (way === 'balance') throw error })
    const before = orders?.map(({ number }) => number)
    if (isOver() || !isMeant()) return
    // Earlier failures say nothing about this try.
    failure.value = ''
    const id = called = beginPayment({ ...own, thing, amount, way, number: orderId, ...(way === 'balance' && { before }) })
    try {
      const answer = await call(method)
      const created = readPayment(answer)
      const number = orderId || created.number || undefined
      if (isSettled(answer, way === 'balance')) return void recordEvidence(id, 'paid', { number, paidAt: paidAtIn(answer.data) })
      if (way === 'balance') throw { msg: reasonIn(answer.data, '余额支付失败') }
      const pay = findWayToPay(created, method.type, webviewTitle) ?? (() => goNowhere(answer))
      // An earlier try may have succeeded while the service prepared this one.
      if (payments.value.some(isOpen)) await lookUp()
      const goesOn = !isOver() && topPage() === page && isMeant() && recordEvidence(id, 'opening', { number })?.stage === 'opened'
      if (goesOn) return await payOutside(id, pay)
      // The user has paid, left or chosen another method meanwhile. An order that nobody will pay is cancelled, which frees its coupon.
      recordEvidence(id, 'unanswered')
      if (!orderId && number && isSameUser()) await road.onCancelOrder?.({ ...own, outTradeNo: number }).catch(() => {})
    } catch (error) {
      const reason = reasonOf(error)
      if (way === 'app' && isUnanswered(error)) beforeLost = before
      if (isLeft && isSameUser()) void dropLost().catch(() => {})
      if (!recordEvidence(id, isUnanswered(error) ? 'unanswered' : 'refused', { reason })) tellFailure(reason)
    }
  }

  /** The answer names no way to pay. It may say that the order is paid already, which only the order's state proves. */
  async function goNowhere(answer: CreateAnswer) {
    if (readProviderState(answer)?.status !== 'paid') throw { msg: reasonIn(answer.data, '未获取到有效的支付参数') }
  }

  /** Opens the payment outside the app. The order is queried meanwhile, and the wait ends when it is paid. */
  async function payOutside(id: string, pay: WayToPay) {
    let isAway = true
    const found = repeatQuery(lookUp, () => isAway && !isOver() && Boolean(findPayment(id)))
      // WeChat may report the reason of a failure a moment later than the service.
      .then(() => isPaid() ? undefined : wait(1000))
    const refusal = await Promise.race([pay(found, () => void recordEvidence(id, 'taken')), found]).then(() => undefined, failureText)
    isAway = false
    if (!isSameUser()) return
    await closePaymentPage()
    const payment = findPayment(id)
    if (refusal && payment) hear(await queryPayments([payment], road, { isVain: refusal, givesUp: !orderId || isWeixinMiniProgram }))
    if (refusal && !findPayment(id) && !isPaid()) tellFailure(refusal)
  }

  /** Pays by a method; further taps meanwhile do nothing. `prove` asks for the payment password. */
  async function pay(method: PayMethod, { prove = async () => true, hasHint = false } = {}) {
    if (step.value || isOver()) return
    const way = wayOf(method)
    if (way === 'balance' && noBalance) return void (failure.value = noBalance)
    const own = ++latest
    const isMeant = () => own === latest
    step.value = 'looking'
    try {
      if (!await isFree(way, hasHint)) return
      step.value = way === 'balance' ? 'paying' : 'opening'
      // The user may take a while to enter the password.
      if (way === 'balance' && !(await prove() && await isFree(way, hasHint))) return
      await runNamed(nameOfCall(thing), () => take(method, isMeant))
      if (!isMeant()) return
      step.value = 'looking'
      if (!isOver()) await lookUp()
    } catch (error) {
      tellFailure(reasonOf(error))
    } finally {
      if (isMeant()) step.value = undefined
    }
  }

  /** Lets the user choose another method while the server is silent: before a payment app opens nobody can have paid. */
  function chooseAnew() {
    if (step.value !== 'opening') return
    latest++
    step.value = undefined
    stopCalls()
  }
  const stopCalls = () => void (called && recordEvidence(called, 'unanswered'))

  /** Closes the till. An order that was made only for this payment is given up, which frees its coupon. */
  async function leave() {
    if (isLeft) return
    isLeft = true
    if (!isSameUser()) return
    stopCalls()
    void dropLost().catch(() => {})
    if (!isPaid() && road.onCancelOrder && payments.value.some(canGiveUp)) await lookUp({ givesUp: true })
  }

  /** Queries open payments until the answered function is called. */
  function watch() {
    let isWanted = true
    void repeatQuery(lookUp, () => isWanted && !isOver() && payments.value.some(isOpen))
    return () => void (isWanted = false)
  }

  return reactive({
    payments, step, failure, closed, paid, pay, chooseAnew, leave, isPaid, isOver, watch, whyWait,
    mustWait: (method?: PayMethod) => mustWait(method && wayOf(method)),
    hint: (method?: PayMethod) => (payments.value.some(canGiveUp) && afterwards) || hint(method && wayOf(method)),
  })
}
export type Till = ReturnType<typeof openTill>
