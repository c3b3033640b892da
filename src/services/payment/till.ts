/**
 * What a tap on "pay" leads to. The rules decide whether somebody may pay; here the earlier tries are asked for, the service is
 * called, and the payment app opened. The cashier, the popup and the pages with methods of their own all take money through it.
 */
import { computed, reactive, ref } from 'vue'
import { forThisUser, isUnanswered, type ApiResult } from '@/api/request'
import { rememberUser } from '@/api/token'
import { hideLoading, modal, toast } from '@/platform/dialogs'
import { rememberPlace, topPage } from '@/platform/pages'
import { isWeixinMiniProgram } from '@/platform/system'
import { runNamed } from '@/platform/tabs'
import { toYuan } from '@/utils/money'
import { failureText, getPaidAt, getPayFailReason, isPaymentSuccess } from './answers'
import { ask, askNow, follow, type End } from './asking'
import { readPayment } from './createAnswer'
import { findWayToPay } from './launching'
import { beginPayment, callOf, countTold, findPayment, note, paymentsFor, type Payment } from './ledger'
import type { PaymentChannel } from './paymentChannels'
import type { PaymentDetails } from './results'
import { canGiveUp, doubtful, isOpen, mayPay, type Try, type Wanted } from './rules'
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
  /** The order's number, when it exists before its payment. */
  orderId?: string
  payBalance?: (way: { payChannel: number, channelCode: string }) => Promise<ApiResult>
  createOrder?: (request: CreatePayment) => Promise<ApiResult>
  /** The heading of a provider's page. */
  webviewTitle?: string
  /** The page shows what is paid for. */
  stays?: boolean
  /** What to do after paying, where only the page that began the payment can learn of it. */
  afterwards?: string
}

type PayMethod = Pick<PaymentChannel, 'type' | 'channelCode' | 'payChannel'>
const wayOf = ({ type }: Pick<PayMethod, 'type'>) => type === 'balance' ? 'balance' : 'app'

/** What the user reads while nobody knows, above the button. */
export function hintOf(payments: Payment[], wanted: Wanted = { way: 'app' }) {
  const [known] = doubtful(payments, wanted).filter(isOpen)
  if (!known) return undefined
  const { stage, patience, amount } = known
  if (stage === 'refused') return '正在查询是否已扣款…'
  if (stage === 'opened') return '暂未查到支付结果：已支付的请稍候，未支付的可重新支付'
  return patience ? `正在查询上一笔 ${toYuan(amount)} 的支付结果，请稍候` : `上一笔 ${toYuan(amount)} 暂未查到支付结果`
}

export function openTill(
  { thing, amount, orderId, payBalance, createOrder, webviewTitle, stays, afterwards, ...more }: Purchase, road: Road,
) {
  const { scene, primaryAction, secondaryAction, retryAction, extra, visit, replaceCurrentPage } = more
  const details: PaymentDetails = { scene, primaryAction, secondaryAction, retryAction, extra, visit, replaceCurrentPage }
  const payments = computed(() => paymentsFor(thing))
  const wanted = (way: Try['way'] = 'app'): Wanted => ({ way, number: orderId })
  /** What the user waits for. */
  const step = ref<'looking' | 'paying' | 'opening'>()
  /** Why the latest try came to nothing. */
  const failure = ref('')
  /** Why nobody can pay the order any more. */
  const closed = ref('')
  const paid = computed(() => payments.value.find(({ stage }) => stage === 'paid'))
  let isLeft = false
  let latest = 0
  const before = countTold(thing)
  /** Also when whoever has learnt it first has told it already. */
  const isPaid = () => Boolean(paid.value) || countTold(thing) > before
  const isSameUser = rememberUser()
  const isOver = () => isLeft || isPaid() || Boolean(closed.value) || !isSameUser()

  function hear(ends: End[]) {
    // What became of another order for the same thing doesn't matter to this one.
    for (const end of ends.filter(({ known }) => orderId === undefined || known.number === orderId)) {
      closed.value ||= end.closed
      if (end.reason) tellFailure(end.reason, end.isRefusal)
    }
  }
  /** As long as there is another try, nobody can say that nothing was taken. */
  function tellFailure(reason: string, isRefusal = true) {
    if (payments.value.some(({ stage }) => stage !== 'paid')) toast(reason)
    else failure.value = isRefusal ? `${reason}，没有扣款` : reason
  }
  const lookUp = async (purpose?: Parameters<typeof ask>[2]) => hear(await ask(payments.value, road, purpose))
  const accept = (some: Payment[]) => some.forEach(({ id }) => note(id, 'accepted'))

  /** Whether the user may pay now. Who has read the hint about a payment app has decided by tapping. */
  async function isFree(way: Try['way'] = 'app', hasHint = false): Promise<boolean> {
    const open = () => doubtful(payments.value, wanted(way))
    if (hasHint) accept(open().filter(({ stage }) => stage === 'opened'))
    await lookUp({ givesUp: true })
    const verdict = mayPay(payments.value, wanted(way))
    if (isOver() || verdict !== 'ask') return !isOver() && verdict === 'pay'
    const lost = open().find(({ stage }) => stage !== 'opened')
    const text = lost ? `上一笔 ${toYuan(lost.amount)} 暂未查到支付结果，再付一次可能重复扣款` : hintOf(open())
    const { confirm } = await modal({ text, cancelText: '继续查询', confirmText: '再付一次' })
    if (confirm) accept(open())
    else askNow()
    return confirm && isFree(way, hasHint)
  }

  /** The service takes the money from the balance before it answers; else it tells how a payment app takes it. */
  async function call({ type, channelCode, payChannel }: PayMethod) {
    if (wayOf({ type }) === 'app') {
      return forThisUser(createOrder!)(isWeixinMiniProgram
        ? { platform: 'mp-weixin', payChannelCode: channelCode, code: await getLoginCode() }
        : { platform: 'app', payChannelCode: channelCode })
    }
    const answer = await payBalance!({ payChannel, channelCode })
    if (isPaymentSuccess(answer)) return answer
    throw { msg: getPayFailReason(answer, '余额支付失败') }
  }

  const listOrders = async () => orderId ? undefined : road.listOrders?.(details)
  /** The orders before one that was made for a payment app, and whose answer was lost: nobody can pay it, but it keeps its coupon. */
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
    // A payment from the balance can only be found again by them.
    const orders = await listOrders().catch((error) => { if (way === 'balance') throw error })
    const before = orders?.map(({ number }) => number)
    if (isOver() || !isMeant()) return
    // What became of those before is no word on this one.
    failure.value = ''
    const id = beginPayment({ ...own, thing, amount, way, number: orderId, ...(way === 'balance' && { before }) })
    try {
      const answer = await call(method)
      const created = readPayment(answer)
      const number = orderId || created.number
      if (isPaymentSuccess(answer)) return void note(id, 'paid', { number, paidAt: getPaidAt(answer) })
      const pay = findWayToPay(created, method.type, webviewTitle)
      if (!pay) throw { msg: getPayFailReason(answer, '未获取到有效的支付参数') }
      // Who has left meanwhile, or chosen another way, isn't led to a payment.
      if (topPage() !== page || !isMeant()) note(id, 'unanswered')
      else if (note(id, 'opening', { number: number || undefined })?.stage === 'opened') await payOutside(id, pay)
    } catch (error) {
      const reason = failureText(error)
      if (way === 'app' && isUnanswered(error)) beforeLost = before
      if (!note(id, isUnanswered(error) ? 'unanswered' : 'refused', { reason })) tellFailure(reason)
    }
  }

  /** The questions go on while the user pays elsewhere, and end that when it is paid. */
  async function payOutside(id: string, pay: () => Promise<unknown>) {
    let isAway = true
    const isHere = rememberPlace()
    const found = follow(lookUp, () => isAway && !isOver() && Boolean(findPayment(id)))
    const refusal = await Promise.race([pay(), found]).then(() => undefined, failureText)
    isAway = false
    if (isHere()) hideLoading()
    if (!isSameUser()) return
    await closePaymentPage()
    const payment = findPayment(id)
    if (refusal && payment) hear(await ask([payment], road, { isVain: refusal, givesUp: true }))
  }

  /** One tap at a time. `prove` asks for the payment password. */
  async function pay(method: PayMethod, { prove = async () => true, hasHint = false } = {}) {
    if (step.value || isOver()) return
    const way = wayOf(method)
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
      tellFailure(failureText(error))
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
  const stopCalls = () => payments.value.filter(({ stage }) => stage === 'calling').forEach(({ id }) => note(id, 'unanswered'))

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
    payments, step, failure, closed, paid, isFree, pay, chooseAnew, leave, isPaid, isOver, watch,
    mustWait: (method?: PayMethod) => ['busy', 'wait'].includes(mayPay(payments.value, wanted(method && wayOf(method)))),
    hint: (method?: PayMethod) =>
      (payments.value.some(canGiveUp) && afterwards) || hintOf(payments.value, wanted(method && wayOf(method))),
  })
}
export type Till = ReturnType<typeof openTill>
