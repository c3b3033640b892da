/*
 * Runs whole payments in the app against a sandbox server and checks what the caller hears, which
 * page ends on top and what the payment ledger still holds. A service test books an order, starts
 * a payment, confirms it in the cashier and then settles the trade or changes the order on the
 * server, so that the app must find out by itself. Tests with `createShop` put a small list of
 * orders behind `definePayment` instead, to control lost answers and cancellations. The switches
 * and the order map are module state shared by the tests, so the setup before each test resets
 * most switches and then opens the app again.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { ref } from 'vue'
import { useServicePayment } from '@/features/serviceOrders/orderPayment'
import { appLinks } from '@/platform/appLinks'
import dayjs from '@/platform/dayjs'
import { isDialogOpen } from '@/platform/dialogs'
import { lifecycle } from '@/platform/lifecycle'
import { back, onOutdated, pageStack, pressBack, push, topPage } from '@/platform/pages'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { wait } from '@/platform/timers'
import { wechat, type Wechat } from '@/platform/wechat'
import { endTrade, startPayment, tradesOf } from '~/sandbox/ground/payments'
import { Refusal } from '~/sandbox/http'
import { dialogs, collectToasts, inPage, openApp, page, signIn, tap, type } from '~/test/app'
import { delayAnswers, sandbox } from '~/test/sandbox'
import { closed, failed, open, paid, readPayStatus, type PaymentState } from './answers'
import { definePayment, showPaidToast, type PaymentPageOptions } from './definePayment'
import { findEarlierTries } from './earlierTries'
import { beginPayment, forgetPayments, recordEvidence, paymentsFor, restorePayments, type Payment } from './ledger'
import { queryPayments } from './queryPayments'
import type { ListedOrder } from './rules'

/**
 * The same `world` goes to `startPayment`, `endTrade` and `tradesOf`, so a test can settle or
 * count exactly the trades that the app has started.
 */
const { world } = sandbox
const payingPage = '/pagesSub/healthdiet/healthdiet'
const cashier = 'pagesSub/pay/paymentAllinpayCashier'
const resultPage = 'pagesSub/pay/paymentResult'

/**
 * Status "1" is unpaid and "3" is paid; "2" stands for a failed try below. `times` goes up
 * whenever a trade pays the order, which exposes a double payment that the status alone would
 * hide. The map is never emptied, but the running number in `book` keeps the orders of different
 * tests apart.
 */
const orders = new Map<string, { id: string, payStatus: string, times: number }>()
let lastOrder = 0
function book() {
  const id = `SO${++lastOrder}`
  orders.set(id, { id, payStatus: '1', times: 0 })
  return id
}

// Answers with a copy, so that a later change to the order can't alter an answer already given.
// During an outage it counts the refused queries, by which a test knows that the app has really
// asked.
sandbox.get('/app/biz/benefit/userOrder/:id', async ({ params }) => {
  const order = { ...orders.get(params.id) }
  if (broken) {
    unansweredCount++
    throw new Refusal('系统繁忙')
  }
  return order
})
// Only a WeChat payment waits for `silent`, so the other methods still work while that one hangs.
// When `silent` is undefined, the wait ends at once.
sandbox.get('/app/biz/benefit/userOrder/pay', async ({ query, origin }) => {
  if (query.channelCode === 'WECHAT') await silent
  if (broken) throw new Refusal('系统繁忙')
  const order = orders.get(query.orderId)!
  const answer = startPayment(world, {
    orderNo: order.id, userId: '1', subject: '家庭保洁', amount: 88,
    // A function rather than a value, because the order can be paid between the start of the trade
    // and a later look at it.
    isPaid: () => order.payStatus === '3',
    onPaid: () => {
      order.payStatus = '3'
      order.times++
    },
  }, query, origin)
  // Must come after `startPayment`: a balance payment has taken the money by then, so the app gets
  // a refusal for an order that is in fact paid.
  if (refused) throw new Refusal('订单已支付')
  return answer
})

/**
 * `inWechat` and `opensAtOnce` aren't reset before each test, unlike `silent`, `broken` and
 * `refused`. A test that opens WeChat sets `inWechat` first, and one that switches `opensAtOnce`
 * off has to switch it on again.
 */
let silent: Promise<void> | undefined
let broken = false
let unansweredCount = 0
let refused = false

let inWechat: (reqsn: string) => unknown
const openedTrades: string[] = []
/**
 * Leaving the app and coming back, in this order. The return is what lets the app look for a
 * result.
 */
function visitWechat() {
  lifecycle.emit('hide')
  lifecycle.emit('show')
}
/**
 * While this is false, the launch succeeds but the app stays in front, as on a phone that needs
 * time to switch.
 */
let opensAtOnce = true
wechat.replace({
  installed: async () => true,
  launchMiniProgram: async ({ path }) => {
    // Also checks the launch path: if it doesn't match, `exec` gives null, the destructuring
    // throws and the launch fails. The 88 yuan of the order must arrive as 8800, the amount in
    // cents.
    const [, reqsn] = /^pages\/orderDetail\/orderDetail\?reqsn=(\w+)&merchant=江畔生活服务&body=家庭保洁&trxamt=8800&sign=\w+$/.exec(path!)!
    // Noted before `inWechat` runs, so a launch that fails or never ends is counted too.
    openedTrades.push(reqsn)
    // Runs before the app comes back, so a trade completed here is already paid when the app asks
    // for it on its return.
    await inWechat(reqsn)
    if (opensAtOnce) visitWechat()
  },
} as Wechat)
const completeTrade = (reqsn: string) => endTrade(world, reqsn, true)

/**
 * Paths in the stack have no leading slash, whereas `payingPage` has one; comparing the two needs
 * `slice(1)`.
 */
const onTop = () => pageStack.at(-1)!.path
const shows = (path: string) => waitFor(() => expect(onTop()).toBe(path))
/**
 * The order's id is also its subject, so a test can recognise the order by this text on the page.
 */
const pay = (orderId: string, timeLeft?: number) =>
  inPage(useServicePayment).pay(undefined, { number: orderId, subject: orderId, amount: 88, timeLeft })
/**
 * Works only for payments of 88 yuan, since the amount is part of the button's name. The waits
 * matter for a second try: the button may still be disabled by the first one, and its keypad may
 * still be closing.
 */
async function confirm() {
  const button = await waitFor(() => page().getByRole('button', { name: '确认支付 ¥88.00' }))
  await waitFor(() => expect(button).toHaveProperty('disabled', false))
  await waitFor(() => expect(page().queryByRole('group', { name: '数字键盘' })).toBeNull())
  fireEvent.click(button)
}
/**
 * Waits for the text first, so the tap can't hit a button of the same name before this notice is
 * there.
 */
async function tapNotice(text: string, button: string) {
  await page().findByText(text)
  await tap(button)
}
const keypad = () =>
  waitFor(() => expect(page().getByRole('button', { name: '1' }).getAttribute('aria-disabled')).toBe('false'))
/**
 * Waits only before the first digit and then clicks the rest in one go. Twelve digits therefore
 * fill two password fields of six, one after the other.
 */
async function enter(digits: string) {
  await keypad()
  for (const digit of digits) fireEvent.click(page().getByRole('button', { name: digit }))
}
const openPaymentPage = (usePayment: (options: PaymentPageOptions) => unknown = useServicePayment) =>
  inPage(() => usePayment({ reportsEarlier: true }))
/**
 * Resolves only through `onNothingToReport`. If the page does have something to report, the
 * promise stays open and the test times out, so awaiting it is itself the check.
 */
const awaitNoReport = () => new Promise<void>(onNothingToReport => inPage(() => useServicePayment({ onNothingToReport })))
const listStored = () => paymentsFor('')
/**
 * The `online` event makes the app query without waiting for its own timer, and the 30 ms leave
 * room for the answer. The rounds run one after another: 16 of them take at least 480 ms.
 */
const queryAgain = async (times = 1) => {
  for (let count = 0; count < times; count++) {
    window.dispatchEvent(new Event('online'))
    await wait(30)
  }
}

// The sign-in happens once for all tests, so a test that changes the user has to sign the first
// one in again.
beforeAll(async () => {
  await openApp()
  await signIn()
})
// The app opens last, so that its page starts with the switches reset and the payments of the
// previous test gone.
beforeEach(async () => {
  openedTrades.length = 0
  silent = undefined
  broken = false
  refused = false
  forgetPayments('')
  // Otherwise the app might report the last success of the previous test again.
  removeStorage('paymentTold')
  await openApp(payingPage)
})

// WeChat never returns here, so the success can reach this tab only through the storage that the
// tabs share.
test('a payment that another tab has already reported also counts as paid in this tab', async () => {
  inWechat = () => new Promise(() => {})
  const outcome = pay(book())
  await confirm()
  await waitFor(() => expect(openedTrades).toHaveLength(1))
  // Has to be read before the next line empties the stored list, because the report of the other
  // tab must name this very payment.
  const [payment] = listStored()
  localStorage.payments = '[]'
  localStorage.paymentTold = JSON.stringify({ payment, from: [], at: '', time: Date.now() })
  // A browser sends `storage` events only to the other tabs, not to the one that writes, so the
  // test sends them itself.
  for (const key of ['payments', 'paymentTold']) window.dispatchEvent(new StorageEvent('storage', { key }))
  expect(await outcome).toEqual({ status: 'success' })
  await dialogs().findByText('支付成功')
})

// In the first half a trade is open when the time runs out, so the app has to query before it may
// say anything, and the trade is completed only then. In the second half nobody confirms, so no
// trade exists and the app can ask for a new order straight away.
test('when the time to pay is over, the app asks the user to order again only if they haven\'t paid', async () => {
  inWechat = () => {}
  const outcome = pay(book(), 3)
  await confirm()
  await dialogs().findByText('支付时间已过，正在查询支付结果')
  completeTrade(openedTrades[0])
  expect(await outcome).toEqual({ status: 'success' })

  await openApp(payingPage)
  void pay(book(), 2)
  await dialogs().findByText('订单已超时，请重新下单')
})

// The second round would fail if anything of the first payment were left over, such as the cashier
// in the stack, an entry in the ledger or a success reported twice.
test('two payments one after the other each open one success page', async () => {
  inWechat = completeTrade
  for (const order of [book(), book()]) {
    const outcome = pay(order)
    await confirm()
    expect(await outcome).toEqual({ status: 'success' })
    await shows(resultPage)
    page().getByText(order)
    page().getByText('微信支付')
    expect(pageStack.map(({ path }) => path)).not.toContain(cashier)
    expect(listStored()).toEqual([])
    await awaitNoReport()
    await openApp(payingPage)
  }
})

/**
 * Writes an open WeChat payment straight into the ledger, without the cashier. `thing` must have
 * the form that the service order's payment uses, or the page wouldn't recognise the payment as
 * its own.
 */
function leaveOpen() {
  const order = book()
  const thing = `service-order:${order}:`
  recordEvidence(beginPayment({ thing, amount: 88, way: 'app', number: order, payChannel: 'WECHAT' }), 'opening')
  restorePayments()
  return order
}
/**
 * Changes only the server's order. The ledger still holds an open payment until a query brings the
 * news.
 */
const payOutside = (order: string) => void (orders.get(order)!.payStatus = '3')

// The order gets paid while the second user is signed in, and `awaitNoReport` proves that this
// user hears nothing of it. The first user then sees the result page, and the 300 ms give a wrong
// second one time to open.
test('an open payment blocks no other order or user, and its success is reported when its own user is back', async () => {
  const order = leaveOpen()
  const outcome = pay(book())
  await shows(cashier)
  expect(page().queryByText(/已支付的请稍候/)).toBeNull()
  await back()
  expect(await outcome).toEqual({ status: 'cancel' })

  await signIn('13800000002')
  payOutside(order)
  await awaitNoReport()
  await signIn()
  openPaymentPage()
  await shows(resultPage)
  page().getByText(order)
  await wait(300)
  expect(pageStack.filter(({ path }) => path === resultPage)).toHaveLength(1)
})

// Closing the message with the back button doesn't count as having read it, so the payment stays
// in the ledger and the next page reports it again. Only the tap on the button ends it.
test('a user who presses back just as the app reports an earlier payment reads of it again, until they have tapped a button', async () => {
  payOutside(leaveOpen())
  const text = '上一笔 ¥88.00 已支付成功'
  inPage(useServicePayment)
  await dialogs().findByText(text)
  pressBack()
  await waitFor(() => expect(dialogs().queryByText(text)).toBeNull())
  inPage(useServicePayment)
  await dialogs().findByText(text)
  await tap('知道了', dialogs)
  await waitFor(() => expect(listStored()).toEqual([]))
})

// Both tries belong to one order and stay open side by side. Only the second trade is completed,
// yet the ledger ends up empty, because a paid order settles the first try as well.
test('a user who returns from WeChat without a result can pay again, and a late success is reported by itself', async () => {
  inWechat = () => {}
  const order = book()
  const outcome = pay(order)
  await confirm()
  await page().findByText('暂未查到支付结果：已支付的请稍候，未支付的可重新支付')
  await confirm()
  await waitFor(() => expect(openedTrades).toHaveLength(2))
  await page().findByText(/已支付的请稍候/)
  restorePayments()
  expect(listStored().map(({ stage }) => stage)).toEqual(['opened', 'opened'])
  completeTrade(openedTrades[1])
  await queryAgain()
  expect(await outcome).toEqual({ status: 'success' })
  await shows(resultPage)
  expect(listStored()).toEqual([])
})

// The question on screen covers only the payment of 88. The one of 99 begins while another page
// lies on top, so the first agreement must not be taken for both: `mayPay` stays undefined until
// the user has agreed a second time.
test('if the user pays on another page before they agree to pay again, the app also asks about that payment', async () => {
  const begin = (amount: number) =>
    recordEvidence(beginPayment({ thing: 'covered:', amount, way: 'app', scene: 'order', payChannel: 'ALIPAY' }), 'opening')
  begin(88)
  let mayPay: boolean | undefined
  void findEarlierTries('covered:', { queryOrder: async () => open }).settleEarlierTries(topPage()).then(answer => (mayPay = answer))
  await dialogs().findByText(/暂未查到支付结果/)
  await push('/pagesSub/login/login')
  begin(99)
  await back()
  await tap('重新支付', dialogs)
  await wait(100)
  expect(mayPay).toBeUndefined()
  await tap('重新支付', dialogs)
  await waitFor(() => expect(mayPay).toBe(true))
})

// The server reports the failure "2" from here until WeChat opens for the second try, which sets
// the order back to "1". The app thus meets the old failure just as the new try starts, and must
// not show it as the result of the new one.
test('the failure of an earlier try isn\'t shown during the next one', async () => {
  inWechat = () => {}
  const order = book()
  const outcome = pay(order)
  await confirm()
  await page().findByText(/已支付的请稍候/)
  orders.get(order)!.payStatus = '2'
  inWechat = () => void (orders.get(order)!.payStatus = '1')
  await confirm()
  await waitFor(() => expect(openedTrades).toHaveLength(2))
  await page().findByText(/已支付的请稍候/)
  expect(page().queryByText(/没有扣款/)).toBeNull()
  completeTrade(openedTrades[1])
  await queryAgain()
  expect(await outcome).toEqual({ status: 'success' })
})

// The held answer creates the gap this test needs: the growing number of trades shows that the
// server has begun the second one, while the app doesn't know it yet. The order becomes paid in
// that gap, so the app has to check once more before it opens WeChat.
test('if the first try turns out to be paid while the second one starts, WeChat doesn\'t open again', async () => {
  inWechat = () => {}
  const order = book()
  const outcome = pay(order)
  await confirm()
  await page().findByText(/已支付的请稍候/)
  const [answer, trades] = [delayAnswers('/userOrder/pay'), tradesOf(world).size]
  await confirm()
  await waitFor(() => expect(tradesOf(world).size).toBe(trades + 1))
  orders.get(order)!.payStatus = '3'
  answer()
  expect(await outcome).toEqual({ status: 'success' })
  expect(openedTrades).toHaveLength(1)
})

// The success arrives while the cashier is covered, so `outcome` and the result page wait for the
// user's return. In the end the result page is alone in the stack: going back from it leads to
// neither the cashier nor the page before it.
test('a user who has left the cashier for another page stays there, and sees the success page when they go back', async () => {
  inWechat = () => {}
  const outcome = pay(book())
  await confirm()
  await waitFor(() => expect(openedTrades).toHaveLength(1))
  await page().findByText(/已支付的请稍候/)
  await push(payingPage)
  completeTrade(openedTrades[0])
  await queryAgain()
  expect(onTop()).toBe(payingPage.slice(1))
  await back()
  expect(await outcome).toEqual({ status: 'success' })
  await shows(resultPage)
  expect(pageStack).toHaveLength(1)
})

// The second confirmation first asks the server about the earlier try, and that answer is held
// until the login page is on top. The long wait gives a wrong launch time to happen before the
// launches are counted.
test('if another page opens while the app looks for earlier payments, WeChat doesn\'t open above it', async () => {
  inWechat = () => {}
  const order = book()
  void pay(order)
  await confirm()
  await page().findByText(/已支付的请稍候/)
  const answer = delayAnswers(`/userOrder/${order}`)
  await confirm()
  await push('/pagesSub/login/login')
  answer()
  await wait(1500)
  expect(openedTrades).toHaveLength(1)
})

// `pay` belongs to the page that created it. Once another page covers that one, it answers with a
// cancellation instead of pushing a cashier over the new page.
test('a page that the user has left opens no cashier', async () => {
  const payment = inPage(useServicePayment)
  await push('/pagesSub/login/login')
  expect(await payment.pay(undefined, { number: book(), subject: 'left', amount: 88 })).toEqual({ status: 'cancel' })
  expect(onTop()).toBe('pagesSub/login/login')
})

// The launch has already succeeded after these 500 ms, but the app hasn't been hidden yet. The
// button must stay disabled until then, or a second tap would start another trade.
test('while a slow phone is still opening WeChat, the user can\'t tap the button again', async () => {
  inWechat = () => {}
  opensAtOnce = false
  const outcome = pay(book())
  await confirm()
  await waitFor(() => expect(openedTrades).toHaveLength(1))
  await wait(500)
  expect(page().getByRole('button', { name: '拉起支付中...' })).toHaveProperty('disabled', true)
  visitWechat()
  opensAtOnce = true
  inWechat = completeTrade
  await page().findByText(/已支付的请稍候/)
  await confirm()
  expect(await outcome).toEqual({ status: 'success' })
})

const hour = 3600 * 1000
// Each row gives the payment's age, the server's answer and the orders for which the payment is
// still mentioned. An "unpaid" counts for more with age: after half an hour both orders get the
// hint, after 2 hours only its own, and after 80 hours, more than three days, neither. A refusal
// to show the order or a missing answer proves nothing, so the hint stays at any age tested here.
test.each<[what: string, age: number, answer: () => Promise<PaymentState | undefined>, mentionedFor: string[]]>([
  ['the server says "unpaid" within an hour', hour / 2, async () => open, ['its own order', 'another order']],
  ['the server says "unpaid" after more than an hour', 2 * hour, async () => open, ['its own order']],
  ['the server says "unpaid" after more than three days', 80 * hour, async () => open, []],
  ['the server doesn\'t find the order after more than an hour', 2 * hour, async () => undefined, ['its own order', 'another order']],
  ['the server doesn\'t find the order after more than three days', 80 * hour, async () => undefined, []],
  ['the server says after more than three days that the order doesn\'t exist', 80 * hour, () => Promise.reject({ msg: '订单不存在' }), []],
  ['the server says after more than three days that the prepaid card doesn\'t exist', 80 * hour, () => Promise.reject({ msg: '卡券不存在' }), []],
  ['the server refuses to show the order', 80 * hour, () => Promise.reject({ msg: '没有权限' }), ['its own order', 'another order']],
  ['the server doesn\'t answer', 80 * hour, () => Promise.reject({ msg: '网络异常' }), ['its own order', 'another order']],
  ['the phone has slept since the server said "unpaid"', 0, async () => {
    // The clock jumps during the query. The "unpaid" was asked for at age 0 and says nothing about
    // the 80 hours since, so it must not count as the answer for an old payment.
    vi.setSystemTime(Date.now() + 80 * hour)
    return open
  }, ['its own order', 'another order']],
])('if %s, an open payment is mentioned only as long as it matters', async (_what, age, queryOrder, mentionedFor) => {
  // Only `Date` is faked; timers and promises run on as usual, or the awaited query could hang.
  // The real clock returns even if an assertion fails.
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const number = 'its own order'
  recordEvidence(beginPayment({ thing: 'left:', amount: 88, way: 'app', number }), 'opening')
  vi.setSystemTime(Date.now() + age)
  await queryPayments(listStored(), { queryOrder })
  const isMentioned = (number: string) => findEarlierTries('left:', { queryOrder }, { number }).hint()
  expect([number, 'another order'].filter(isMentioned)).toEqual(mentionedFor)
})

// The same "order doesn't exist" ends a payment after 80 hours in the table above. Right after the
// start it may only mean that the new order isn't visible yet.
test('if the server has refused a payment and can\'t find its new order yet, the payment isn\'t forgotten', async () => {
  const id = beginPayment({ thing: 'new:', amount: 88, way: 'balance', number: 'K1' })
  recordEvidence(id, 'refused')
  await queryPayments(listStored(), { queryOrder: () => Promise.reject({ msg: '订单不存在' }) })
  expect(listStored().some(payment => payment.id === id)).toBe(true)
})

/**
 * A shop that lives in memory. `calls` records orders and cancellations in their order, and
 * `lostCancellations` is how many cancellations fail without an answer before one works: with 3,
 * the fourth is the first to close an order.
 */
function createShop(orders: (ListedOrder & { isClosed?: boolean })[] = [], lostCancellations = 0) {
  const calls: string[] = []
  const find = (number?: string) => orders.find(order => order.number === number)!
  // The random name gives each shop its own payments, so nothing that another shop left in the
  // storage can match.
  const usePayment = definePayment(`counter${Math.random()}`, {
    queryOrder: async ({ number }) => readPayStatus(find(number).isPaid ? '3' : find(number).isClosed ? '2' : '1'),
    // A deep copy, as from a real server: the app can't see later changes without asking again.
    listOrders: async () => structuredClone(orders),
    async onCancelOrder({ number }) {
      // Leaves the order open and writes nothing to `calls`, so `calls` shows only the
      // cancellations that worked.
      if (lostCancellations-- > 0) return unanswered()
      if (find(number).isPaid) throw { code: 500, msg: '订单已支付' }
      calls.push(`gives up ${number}`)
      find(number).isClosed = true
      return { code: 200 }
    },
  })
  // Numbers the orders by the length of the list, so an order that a test pushes itself also uses
  // up a number. A paid order answers with the balance route, an unpaid one with the data for
  // opening a payment app.
  function order(isPaid: boolean) {
    const number = `K${orders.length + 1}`
    orders.push({ number, isPaid, hasCoupon: true, createTime: dayjs().format('YYYY-MM-DD HH:mm:ss') })
    calls.push(`orders ${number}`)
    return {
      code: 200 as const, msg: '',
      data: { outTradeNo: number, ...(isPaid ? { payRoute: 'BALANCE' } : { paymentUrl: '{"reqsn":"1"}' }) },
    }
  }
  return { orders, calls, usePayment, order }
}
/**
 * Its code is a word, whereas a refusal by the server has a number such as 500. After this one,
 * nobody knows whether the server has acted.
 */
const unanswered = () => Promise.reject({ code: 'REQUEST_FAIL', msg: '网络异常，请检查网络' })

// Each try makes a new order here, so the previous one has to be given up first, and `calls`
// proves that order. Before the third try K2 becomes paid, so the app reports K2 and never orders
// a K3.
test('another try cancels the order of the last one; if that order is already paid, no new order is made', async () => {
  const { orders, calls, usePayment, order } = createShop()
  appLinks.replace({ open: async () => visitWechat() })
  const buy = () => inPage(usePayment).pay(undefined, { amount: 88, paymentMethods: ['alipay'], createOrder: async () => order(false) })
  const outcome = buy()
  await confirm()
  await page().findByText(/已支付的请稍候/)
  await confirm()
  await waitFor(() => expect(calls).toEqual(['orders K1', 'gives up K1', 'orders K2']))
  await page().findByText(/已支付的请稍候/)
  orders[1].isPaid = true
  await confirm()
  expect(await outcome).toEqual({ status: 'success' })
  expect(orders).toHaveLength(2)
  await shows(resultPage)
  page().getByText('K2')
})

// The payment app's word alone isn't enough: as long as the cancellations get lost, the cashier
// doesn't claim that no money was taken.
test('if the payment app reports a failure, the app cancels the order until the server has answered, and only then takes another payment', async () => {
  const { calls, usePayment, order } = createShop([], 3)
  appLinks.replace({ open: () => Promise.reject({ message: '用户取消支付' }) })
  void inPage(usePayment).pay(undefined, { amount: 88, paymentMethods: ['alipay'], createOrder: async () => order(false) })
  await confirm()
  await page().findByText(/已支付的请稍候/)
  expect(page().queryByText(/没有扣款/)).toBeNull()
  await queryAgain(2)
  await tapNotice('支付已取消，没有扣款', '重新支付')
  await confirm()
  // Only the first three entries are compared, because the second try fails in the payment app too
  // and may already have its own cancellation in the list.
  await waitFor(() => expect(calls.slice(0, 3)).toEqual(['orders K1', 'gives up K1', 'orders K2']))
})

// Closing K1 inside `createOrder` plays a cancellation that did work although its answer got lost,
// which is why `calls` has no entry for it. The app learns of the closed order while K2 opens, and
// must drop K1 without a toast.
test('if only the answer to a cancellation got lost, the user reads nothing about that order while the next payment opens', async () => {
  const { orders, calls, usePayment, order } = createShop([], 1)
  const said = collectToasts()
  appLinks.replace({ open: async () => visitWechat() })
  void inPage(usePayment).pay(undefined, {
    amount: 88, paymentMethods: ['alipay'],
    async createOrder() {
      if (orders[0]) orders[0].isClosed = true
      return order(false)
    },
  })
  await confirm()
  await page().findByText(/已支付的请稍候/)
  await confirm()
  await waitFor(() => expect(calls).toEqual(['orders K1', 'orders K2']))
  await waitFor(() => expect(listStored()).toMatchObject([{ stage: 'opened', number: 'K2' }]))
  expect(said).toEqual([])
})

// The server makes K1, but the call stays open until `endCall`. A second page that finds K1 in the
// list meanwhile must leave it alone, since its payment is still running. After the answer is
// lost, K1 may be cancelled, but K2 is dated an hour later and can't come from that call.
test('a page cancels an order whose number got lost, but none that the user is just paying here or on another phone', async () => {
  const { orders, calls, usePayment, order } = createShop()
  let endCall = () => {}
  const outcome = inPage(usePayment).pay(undefined, {
    amount: 88, paymentMethods: ['alipay'], hasCoupon: true,
    async createOrder() {
      order(false)
      await new Promise<void>(resolve => (endCall = resolve))
      return unanswered()
    },
  })
  await confirm()
  await waitFor(() => expect(orders).toHaveLength(1))
  inPage(usePayment)
  await wait(300)
  expect(calls).toEqual(['orders K1'])
  endCall()
  await tap('重新支付')
  orders.push({ number: 'K2', isPaid: false, hasCoupon: true, createTime: dayjs().add(1, 'hour').format('YYYY-MM-DD HH:mm:ss') })
  inPage(usePayment)
  await waitFor(() => expect(calls).toEqual(['orders K1', 'gives up K1']))
  await back()
  await outcome
  expect(calls).toHaveLength(2)
})

const refusedCoupon = () => Promise.reject({ code: 500, msg: '优惠券已不可用，请重新选择' })
// The order's time decides together with the kind of answer. An order 4 seconds older than the
// call is kept after a refusal, because it explains why the coupon was taken, but cancelled after
// a lost answer, where a slow clock may be the cause. Orders dated 10 seconds after a refusal or
// 40 seconds after a lost answer belong to another phone. A balance payment from 2 minutes ago no
// longer protects the order; one from this moment does.
test.each<[what: string, isCancelled: boolean, lost: () => Partial<ListedOrder>, answer: () => Promise<never>, minutesSinceBalance?: number]>([
  ['the network has sent the call twice, and the server refuses the second one', true, () => ({}), refusedCoupon],
  ['the server refuses the call because the user has just used the coupon on another phone', false, () => ({
    createTime: dayjs().subtract(4, 'second').format('YYYY-MM-DD HH:mm:ss'),
  }), refusedCoupon],
  ['the clock that writes the order\'s time is behind', true, () => ({
    createTime: dayjs().subtract(4, 'second').format('YYYY-MM-DD HH:mm:ss'),
  }), unanswered],
  ['an earlier payment from the balance never reached the server', true, () => ({}), unanswered, 2],
  ['another payment from the balance may still be running', false, () => ({}), unanswered, 0],
  ['the order holds no coupon', false, () => ({ hasCoupon: false }), unanswered],
  ['nobody knows when the order was made', false, () => ({ createTime: undefined }), unanswered],
  ['the user makes an order on another phone later', false, () => ({
    createTime: dayjs().add(40, 'second').format('YYYY-MM-DD HH:mm:ss'),
  }), unanswered],
  ['the user makes an order on another phone soon after a refusal', false, () => ({
    createTime: dayjs().add(10, 'second').format('YYYY-MM-DD HH:mm:ss'),
  }), refusedCoupon],
])('the next payment cancels a lost order only if it may hold the coupon: %s', async (_, isCancelled, lost, answer, minutesSinceBalance) => {
  const { orders, calls, usePayment, order } = createShop()
  void inPage(usePayment).pay(undefined, {
    amount: 88, paymentMethods: ['alipay'], hasCoupon: true,
    createOrder() {
      order(false)
      Object.assign(orders.at(-1)!, lost())
      return answer()
    },
  })
  await confirm()
  await page().findAllByText(/没有扣款/)
  // Compared with undefined because 0 is a real case: a balance payment that has only just begun.
  if (minutesSinceBalance !== undefined) {
    const [{ thing }] = getStorage('user:1:lostOrders') as { thing: string }[]
    // The leading number is the only time in this entry, so it sets the payment's age: 2 minutes
    // give a start 120000 ms ago.
    const id = `${Date.now() - minutesSinceBalance * 60000}-abc`
    setStorage('payments', [{ id, thing, user: '1', amount: 1, way: 'balance', before: [], stage: 'unanswered', patience: 15 }])
    restorePayments()
  }
  inPage(usePayment)
  // Leaves time for a wrong cancellation, since most rows expect that none comes.
  await wait(300)
  expect(calls).toEqual(['orders K1', ...isCancelled ? ['gives up K1'] : []])
})

// The payment app opens without hiding this page, so the page learns nothing until `visitWechat`.
// By then its own entry is gone from the storage, and it has to ask the server instead of taking
// the payment as never made. It must also leave the other page's entry in place rather than write
// its old list over it.
test('if the browser shows an earlier page again, a payment that has been reported elsewhere meanwhile isn\'t made again', async () => {
  const { orders, usePayment, order } = createShop()
  appLinks.replace({ open: async () => {} })
  const outcome = inPage(usePayment).pay(undefined, { amount: 88, paymentMethods: ['alipay'], createOrder: async () => order(false) })
  await confirm()
  await waitFor(() => expect(listStored()[0]?.stage).toBe('opened'))
  // While this page was asleep, another one has told the user about the success, and has begun a payment for something else.
  const [mine] = getStorage('payments') as Payment[]
  setStorage('payments', [{ ...mine, id: `${Date.now()}-other`, thing: 'other:', number: 'K9' }])
  orders[0].isPaid = true
  visitWechat()
  expect(await outcome).toEqual({ status: 'success' })
  expect(orders).toHaveLength(1)
  expect(listStored().map(({ thing }) => thing)).toEqual(['other:'])
})

// The shop's list is empty at first, so the app can't tell whether the first payment arrived. It
// blocks the button while it looks, then asks before a second payment, and only the explicit
// choice to pay again leads to the keypad. K2 later plays the first payment turning up after all.
test('if the answer to a payment from the balance gets lost, the app warns before a second payment, and later reports both', async () => {
  const { orders, calls, usePayment, order } = createShop()
  // `payBalance` calls whatever is in this variable at that moment, so the new answer has to be
  // set before the digits of the second try are entered.
  let answer: () => ReturnType<typeof unanswered> = unanswered
  const outcome = inPage(usePayment).pay(undefined, {
    amount: 88, paymentMethods: ['balance'], payBalance: () => answer(),
  })
  await confirm()
  await enter('135790')
  await page().findByText('正在查询上一笔 ¥88.00 的支付结果，请稍候')
  expect(page().getByRole('button', { name: '查询支付结果...' })).toHaveProperty('disabled', true)
  await queryAgain(16)
  await page().findByText('上一笔 ¥88.00 暂未查到支付结果')
  await confirm()
  await dialogs().findByText('上一笔 ¥88.00 暂未查到支付结果，再付一次可能重复扣款')
  await tap('继续查询', dialogs)
  await confirm()
  await tap('再付一次', dialogs)
  answer = async () => order(true) as never
  await enter('135790')
  expect(await outcome).toEqual({ status: 'success', isFromBalance: true })
  expect(calls).toEqual(['orders K1'])
  await shows(resultPage)

  orders.push({ number: 'K2', isPaid: true })
  await openApp(payingPage)
  const isPopupOpen = ref(true)
  // The open popup holds back the message about the second payment. The ledger already says "paid"
  // at that point, so only the popup can be the reason for the silence.
  topPage()!.popups.add(() => isPopupOpen.value)
  openPaymentPage(usePayment)
  await waitFor(() => expect(listStored()).toMatchObject([{ stage: 'paid' }]))
  await wait(100)
  expect(isDialogOpen()).toBe(false)
  isPopupOpen.value = false
  await dialogs().findByText('上一笔也支付成功了，如重复支付，请联系客服退款')
  await tap('知道了', dialogs)
  await waitFor(() => expect(listStored()).toEqual([]))
})

// Both tries get the same error, but after the second one the paid order appears 300 ms later. The
// app can't trust the error text and has to look through the list before it offers another
// payment.
test('if the server takes the money but answers with an error, the app finds the payment, and the user doesn\'t pay again', async () => {
  const { calls, usePayment, order } = createShop()
  let isTaken = false
  const outcome = inPage(usePayment).pay(undefined, {
    amount: 88, paymentMethods: ['balance'],
    async payBalance() {
      if (isTaken) setTimeout(order, 300, true)
      throw { code: 500, msg: '系统繁忙' }
    },
  })
  await confirm()
  await enter('135790')
  await tapNotice('系统繁忙，没有扣款', '重新支付')
  isTaken = true
  await confirm()
  await enter('135790')
  expect(await outcome).toEqual({ status: 'success', isFromBalance: true })
  expect(calls).toEqual(['orders K1'])
})

// The two texts differ on purpose: "no money was taken" is added for a low balance, but not when
// the order is already paid, since then money may well have been taken. The user leaves only after
// the call has begun, so the reason must appear outside the cashier.
test.each([
  ['余额不足', '余额不足，没有扣款'],
  ['订单已支付', '订单已支付'],
])('a user who leaves the cashier just before the payment is refused still reads the reason: %s', async (msg, text) => {
  const { usePayment } = createShop()
  const payBalance = vi.fn(() => Promise.reject({ code: 500, msg }))
  void inPage(usePayment).pay(undefined, { amount: 88, paymentMethods: ['balance'], payBalance })
  await confirm()
  await enter('135790')
  await waitFor(() => expect(payBalance).toHaveBeenCalled())
  await back()
  await dialogs().findByText(text)
})

// K1 fails and K2 is paid, both for the same thing. A message about K1 would make the user doubt a
// purchase that succeeded.
test('if one of two open tries is paid and the other has failed, the app reports only the success', async () => {
  for (const number of ['K1', 'K2']) {
    recordEvidence(beginPayment({ thing: 'twice:h:', amount: 88, way: 'app', scene: 'order', payChannel: 'WECHAT' }), 'opening', { number })
  }
  const said = collectToasts()
  const usePayment = definePayment('twice', { queryOrder: async ({ number }) => number === 'K2' ? paid() : failed() })
  inPage(() => usePayment({ subject: 'h', reportsEarlier: true }))
  await shows(resultPage)
  await wait(300)
  expect(said.join()).not.toContain('支付未完成')
})

/**
 * The clock stands two hours back while the payment is written and is set right afterwards, so the
 * app takes it for an old one.
 */
function openOldPayment() {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - 2 * 3600 * 1000 })
  const details = { scene: 'order', payChannel: 'WECHAT', primaryAction: '/pagesOrder/orderDetail?orderId=K1' } as const
  recordEvidence(beginPayment({ thing: 'old:h:', amount: 88, way: 'app', ...details }), 'opening', { number: 'K1' })
  vi.useRealTimers()
}

// Without a number the page stays where it is; a page for K1 itself gives way to the order's
// detail page. In both cases `onPaid` still runs once, and neither a toast nor the result page
// appears.
test.each<[PaymentPageOptions, path: string]>([
  [{ reportsEarlier: true }, payingPage],
  [{ number: 'K1' }, '/pagesOrder/orderDetail'],
])('the success of an old payment is no news: with %j, the user sees %s, and the payment ends', async (options, path) => {
  openOldPayment()
  const said = collectToasts()
  const onPaid = vi.fn()
  const usePayment = definePayment('old', { queryOrder: async () => paid(), onPaid, toastSuccess: showPaidToast })
  inPage(() => usePayment({ subject: 'h', ...options }))
  await waitFor(() => expect(onPaid).toHaveBeenCalledOnce())
  await waitFor(() => expect(listStored()).toEqual([]))
  expect([`/${topPage()!.path}`, said]).toEqual([path, []])
})

// The page may show the order in its old state, so it has to reload after a success as well as
// after a closed order. Each round has its own mock, so the first reload can't pass for the
// second.
test('after an old payment has ended, the page loads its orders again, and says nothing if the order is closed', async () => {
  const said = collectToasts()
  for (const state of [paid(), closed('订单已取消')]) {
    openOldPayment()
    const reload = vi.fn()
    const usePayment = definePayment('old', { queryOrder: async () => state })
    inPage(() => {
      onOutdated(reload)
      usePayment({ subject: 'h', reportsEarlier: true })
    })
    await waitFor(() => expect(reload).toHaveBeenCalled())
    expect(listStored()).toEqual([])
  }
  expect(said).toEqual([])
})

// `queryOrder` never knows the order, so the success rests on the balance answer alone. The entry
// stays in the ledger until the result page has really opened, and until then it stops a second
// purchase: `calls` still has one order after buying again.
test('if the success page doesn\'t load, a message reports the success, the user can\'t pay again, and the page opens later', async () => {
  const { calls, order } = createShop()
  let isMissing = false
  const usePayment = definePayment('unopened', {
    queryOrder: async () => undefined,
    successPage: () => isMissing ? '/pagesSub/nowhere' : `/${resultPage}`,
  })
  const buy = () => inPage(usePayment).pay(undefined, {
    amount: 88, paymentMethods: ['balance'],
    async payBalance() {
      isMissing = true
      return order(true)
    },
  })
  const outcome = buy()
  await confirm()
  await enter('135790')
  await tap('知道了', dialogs)
  expect(await outcome).toEqual({ status: 'success', isFromBalance: true })
  const again = buy()
  await tap('知道了', dialogs)
  await again
  expect(calls).toEqual(['orders K1'])
  isMissing = false
  openPaymentPage(usePayment)
  await shows(resultPage)
  await waitFor(() => expect(listStored()).toEqual([]))
})

// The address carries an amount and a method, but the payment itself was never begun in this run
// of the app, so there is nothing to pay.
test('if the app starts on the cashier\'s page, which then has no order, the home page opens', async () => {
  await openApp(`/${cashier}?amount=88&paymentMethods=wechat`)
  await shows('pages/home/home')
})

// Three faults in a row on one order. After the first two the server says "unpaid", so another try
// is allowed; after the third the trade is paid while the queries fail, and the cashier must stay
// open and wait.
test('the user pays only once although first the server fails, then WeChat doesn\'t open, and then the queries fail', async () => {
  const order = book()
  const outcome = pay(order)
  broken = true
  await confirm()
  await page().findByText('系统繁忙，正在查询是否已扣款…')
  broken = false
  await queryAgain()
  await tapNotice('系统繁忙，没有扣款', '重新支付')

  inWechat = () => Promise.reject({ errMsg: 'launch:fail' })
  await confirm()
  await tapNotice('拉起微信支付失败，没有扣款', '重新支付')

  // The counter starts again here, because the outage at the beginning has already raised it.
  inWechat = (reqsn) => {
    completeTrade(reqsn)
    broken = true
    unansweredCount = 0
  }
  await confirm()
  // `broken` is part of the condition because it is false until WeChat opens; otherwise the count
  // of the first outage could end the wait too early.
  await waitFor(() => expect(broken && unansweredCount).toBeGreaterThan(0))
  expect(onTop()).toBe(cashier)
  broken = false
  await queryAgain()
  expect(await outcome).toEqual({ status: 'success' })
  expect(orders.get(order)!.times).toBe(1)
})

// When `refused` is set, the server takes the money and then answers with an error. The app has to
// find the paid order and end just as it does after a normal answer.
test.each([false, true])('a payment from the balance opens one success page (refused after taking the money: %s)', async (isPaid) => {
  const order = book()
  refused = isPaid
  const outcome = pay(order)
  await tap('余额支付')
  await confirm()
  await enter('135790')
  expect(await outcome).toEqual({ status: 'success', isFromBalance: true })
  await shows(resultPage)
  page().getByText('余额支付')
  await wait(500)
  expect(pageStack).toHaveLength(1)
  expect(orders.get(order)!.times).toBe(1)
})

// The hanging WeChat request must neither block Alipay nor act later. In the second half it is
// answered after the user has left, and the empty list of launches proves that WeChat stays
// closed.
test('while the server doesn\'t answer, the user can choose another payment method or leave the cashier', async () => {
  let answer = () => {}
  silent = new Promise(resolve => (answer = resolve))
  const order = book()
  // The trade number sits in JSON that was percent-encoded twice: `%2522` becomes `%22` and then a
  // quotation mark, and `%253A` becomes a colon.
  appLinks.replace({ open: async url => completeTrade(/reqsn%2522%253A%2522(\w+)%2522/.exec(url)![1]) })
  const outcome = pay(order)
  await confirm()
  await page().findByText('拉起支付中...')
  await tap('支付宝支付')
  await confirm()
  await queryAgain()
  expect(await outcome).toEqual({ status: 'success' })
  await shows(resultPage)

  await openApp(payingPage)
  const left = pay(book())
  await confirm()
  await back()
  expect(await left).toEqual({ status: 'cancel' })
  answer()
  await wait(300)
  expect(openedTrades).toEqual([])
})

// Closing the keypad is no failed payment, so no error may show and the button must work again.
// After the reset the user is back in the cashier with the keypad ready, and the payment goes on
// without another confirmation.
test('the user can pay again after closing the keypad, and enters the new password after resetting it', async () => {
  const order = book()
  const outcome = pay(order)
  await tap('余额支付')
  await confirm()
  fireEvent.click(await page().findByRole('button', { name: '关闭' }))
  await waitFor(() => expect(page().queryByRole('button', { name: '关闭' })).toBeNull())
  expect(page().queryByText('支付失败')).toBeNull()
  await confirm()
  await keypad()
  await tap('忘记密码?')
  await type('请输入验证码', '1234')
  await tap('下一步')
  await enter('135790135790')
  await tap('确认重置')
  await shows(cashier)
  await enter('135790')
  expect(await outcome).toEqual({ status: 'success', isFromBalance: true })
  await shows(resultPage)
})
