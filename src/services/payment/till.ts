/**
 * What a tap on "pay" leads to. The rules decide whether somebody may pay; here the earlier tries are asked for, the service is
 * called, and the payment app opened. The cashier, the popup and the pages with methods of their own all take money through it.
 */
import { reactive, ref } from 'vue'
import { forThisUser, isUnanswered, type ApiError } from '@/api/request'
import { toast } from '@/platform/dialogs'
import { topPage } from '@/platform/pages'
import { isWeixinMiniProgram } from '@/platform/system'
import { runNamed } from '@/platform/tabs'
import { wait } from '@/platform/timers'
import { failureText, paidAtIn, readProviderState, reasonIn, saysPaid } from './answers'
import { ask, follow, type End } from './asking'
import { isSettled, readPayment, type CreateAnswer } from './createAnswer'
import { findEarlierTries } from './earlierTries'
import { findWayToPay, type WayToPay } from './launching'
import { beginPayment, callOf, findPayment, note } from './ledger'
import type { PaymentChannel } from './paymentChannels'
import type { PaymentDetails } from './results'
import { canGiveUp, isOpen } from './rules'
import { closePaymentPage, prepareSuccess, type Road } from './telling'
import { getLoginCode } from './weixin'

/** Asks the server to begin a payment. */
interface CreatePayment {
  platform: 'app' | 'mp-weixin'
  /** How the user pays: "WECHAT", "ALIPAY", … */
  payChannelCode: string
  /** WeChat's login code, in the mini-program only. */
  code?: string
}

/** What is to be paid now, and how the service is called. */
export interface Purchase extends PaymentDetails {
  /** What tells it from everything else that could be paid. */
  thing: string
  amount: number
  /** The order's number, when it is known before its payment. */
  orderId?: string
  payBalance?: (way: { payChannel: number, channelCode: string }) => Promise<CreateAnswer>
  /** Why the balance isn't taken, where it can be chosen all the same: nobody proves their password for that. */
  noBalance?: string
  createOrder?: (request: CreatePayment) => Promise<CreateAnswer>
  /** The heading of a provider's page. */
  webviewTitle?: string
  /** The page shows what is paid for. */
  stays?: boolean
  /** What to do after paying, where only the page that began the payment can learn of it. */
  afterwards?: string
}

type PayMethod = Pick<PaymentChannel, 'type' | 'channelCode' | 'payChannel'>
/** Who only has to sign in again is asked to, and pays then. */
const reasonOf = (error: unknown) => (error as Partial<ApiError>).code === 401 ? '' : failureText(error)
const wayOf = ({ type }: Pick<PayMethod, 'type'>) => type === 'balance' ? 'balance' : 'app'

export function openTill(
  { thing, amount, orderId: known, payBalance, noBalance, createOrder, webviewTitle, stays, afterwards, ...more }: Purchase, road: Road,
) {
  const { scene, primaryAction, secondaryAction, retryAction, extra, visit, replaceCurrentPage } = more
  const orderId = known || undefined
  const details: PaymentDetails = { scene, primaryAction, secondaryAction, retryAction, extra, visit, replaceCurrentPage }
  /** What the user waits for. */
  const step = ref<'looking' | 'paying' | 'opening'>()
  /** Why the latest try came to nothing. */
  const failure = ref('')
  /** Why nobody can pay the order any more. */
  const closed = ref('')
  let isLeft = false
  let latest = 0
  /** The latest call, by its payment. */
  let called: string | undefined
  const { payments, paid, isPaid, isSameUser, isOver, lookUp, isFree, mustWait, hint, whyWait } =
    findEarlierTries(thing, road, { orderId, isDone: () => isLeft || Boolean(closed.value), hear, givesUp: !orderId })

  function hear(ends: End[]) {
    // What became of another order for the same thing doesn't matter to this one.
    for (const end of ends.filter(({ known }) => orderId === undefined || known.number === orderId)) {
      closed.value ||= end.closed
      if (!end.reason) continue
      tellFailure(end.reason, end.isRefusal)
      // Who has left meanwhile doesn't see it here.
      if (isLeft && failure.value && !isPaid()) toast(failure.value)
    }
  }
  /** As long as there is another try, nobody can say that nothing was taken. */
  function tellFailure(reason: string, isRefusal = true) {
    if (!reason) return
    if (payments.value.some(({ stage }) => stage !== 'paid')) toast(reason)
    else failure.value = isRefusal && !saysPaid(reason) ? `${reason}，没有扣款` : reason
  }

  /** The service takes the money from the balance before it answers; else it tells how a payment app takes it. */
  async function call({ type, channelCode, payChannel }: PayMethod) {
    if (wayOf({ type }) === 'balance') return payBalance!({ payChannel, channelCode })
    return forThisUser(createOrder!)(isWeixinMiniProgram
      ? { platform: 'mp-weixin', payChannelCode: channelCode, code: await getLoginCode() }
      : { platform: 'app', payChannelCode: channelCode })
  }

  const listOrders = async () => orderId ? undefined : road.listOrders?.(details)
  /**
   * An order that was made for a payment app, and whose answer was lost, can't be paid by anybody, but keeps its coupon. It is
   * one that wasn't among these.
   */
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
    // The balance pays an order as it is made. If that answer is lost, it is found as the one that isn't among these.
    const orders = await listOrders().catch((error) => { if (way === 'balance') throw error })
    const before = orders?.map(({ number }) => number)
    if (isOver() || !isMeant()) return
    // What became of those before is no word on this one.
    failure.value = ''
    const id = called = beginPayment({ ...own, thing, amount, way, number: orderId, ...(way === 'balance' && { before }) })
    try {
      const answer = await call(method)
      const created = readPayment(answer)
      const number = orderId || created.number || undefined
      if (isSettled(answer, way === 'balance')) return void note(id, 'paid', { number, paidAt: paidAtIn(answer.data) })
      if (way === 'balance') throw { msg: reasonIn(answer.data, '余额支付失败') }
      const pay = findWayToPay(created, method.type, webviewTitle) ?? (() => goNowhere(answer))
      // An earlier try may have been told while the service prepared this one.
      if (payments.value.some(isOpen)) await lookUp()
      const goesOn = !isOver() && topPage() === page && isMeant() && note(id, 'opening', { number })?.stage === 'opened'
      if (goesOn) return await payOutside(id, pay)
      // Who has paid or left meanwhile, or chosen another way, isn't led to a payment. An order that nobody will pay gives its coupon back.
      note(id, 'unanswered')
      if (!orderId && number && isSameUser()) await road.onCancelOrder?.({ ...own, outTradeNo: number }).catch(() => {})
    } catch (error) {
      const reason = reasonOf(error)
      if (way === 'app' && isUnanswered(error)) beforeLost = before
      if (isLeft && isSameUser()) void dropLost().catch(() => {})
      if (!note(id, isUnanswered(error) ? 'unanswered' : 'refused', { reason })) tellFailure(reason)
    }
  }

  /** Nobody can pay by such an answer. Whether that was done before, as it may say, only the order knows. */
  async function goNowhere(answer: CreateAnswer) {
    if (readProviderState(answer)?.status !== 'paid') throw { msg: reasonIn(answer.data, '未获取到有效的支付参数') }
  }

  /** The questions go on while the user pays elsewhere, and end that when it is paid. */
  async function payOutside(id: string, pay: WayToPay) {
    let isAway = true
    const found = follow(lookUp, () => isAway && !isOver() && Boolean(findPayment(id)))
      // Why it came to nothing, WeChat may say a moment later than the service.
      .then(() => isPaid() ? undefined : wait(1000))
    const refusal = await Promise.race([pay(found, () => void note(id, 'taken')), found]).then(() => undefined, failureText)
    isAway = false
    if (!isSameUser()) return
    await closePaymentPage()
    const payment = findPayment(id)
    if (refusal && payment) hear(await ask([payment], road, { isVain: refusal, givesUp: !orderId || isWeixinMiniProgram }))
    if (refusal && !findPayment(id) && !isPaid()) tellFailure(refusal)
  }

  /** One tap at a time. `prove` asks for the payment password. */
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
      // The keypad takes its time.
      if (way === 'balance' && !(await prove() && await isFree(way, hasHint))) return
      await runNamed(callOf(thing), () => take(method, isMeant))
      if (!isMeant()) return
      step.value = 'looking'
      if (!isOver()) await lookUp()
    } catch (error) {
      tellFailure(reasonOf(error))
    } finally {
      if (isMeant()) step.value = undefined
    }
  }

  /** Nobody has paid before a payment app opens, so the user needn't wait for a silent server. */
  function chooseAnew() {
    if (step.value !== 'opening') return
    latest++
    step.value = undefined
    stopCalls()
  }
  const stopCalls = () => void (called && note(called, 'unanswered'))

  /** Nobody waits for an answer any more. An order that only its payment had made is given up, so that it keeps no coupon. */
  async function leave() {
    if (isLeft) return
    isLeft = true
    if (!isSameUser()) return
    stopCalls()
    void dropLost().catch(() => {})
    if (!isPaid() && road.onCancelOrder && payments.value.some(canGiveUp)) await lookUp({ givesUp: true })
  }

  /** The questions go on for as long as somebody looks on; answers how to end that. */
  function watch() {
    let isWanted = true
    void follow(lookUp, () => isWanted && !isOver() && payments.value.some(isOpen))
    return () => void (isWanted = false)
  }

  return reactive({
    payments, step, failure, closed, paid, pay, chooseAnew, leave, isPaid, isOver, watch, whyWait,
    mustWait: (method?: PayMethod) => mustWait(method && wayOf(method)),
    hint: (method?: PayMethod) => (payments.value.some(canGiveUp) && afterwards) || hint(method && wayOf(method)),
  })
}
export type Till = ReturnType<typeof openTill>
