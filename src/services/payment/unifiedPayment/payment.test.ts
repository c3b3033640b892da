/*
 * Plays payments through the app's pages against a sandbox server and a replaced WeChat, and
 * checks what the payer is told and how often an order is paid. `book` makes an order, the two
 * routes below read it and mark it as paid, and switches such as `slow` and `broken` delay or
 * spoil their answers. A test usually starts with `pay`, goes on with `confirm`, and ends as
 * `inWechat` or the keypad decides. The tests share all this state: `beforeEach` resets most
 * switches, but `inWechat` and `comesUp` keep what the last test gave them.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { serviceOrderPayment } from '@/features/serviceOrders/orderPayment'
import { appLinks } from '@/platform/appLinks'
import { lifecycle } from '@/platform/lifecycle'
import { back, pageStack, push } from '@/platform/pages'
import { getStorage, removeStorage, setStorage, storageKeys } from '@/platform/storage'
import { wait } from '@/platform/timers'
import { wechat, type Wechat } from '@/platform/wechat'
import { endTrade, startPayment } from '../../../../sandbox/ground/payments'
import { Body, Refusal } from '../../../../sandbox/http'
import { letPass, openApp, page, signIn, tap, type, wordTime } from '../../../../test/app'
import { sandbox } from '../../../../test/sandbox'
import { openAllinpayCashier, unifiedPay } from '.'

const { world } = sandbox
const payingPage = '/pagesSub/healthdiet/healthdiet'
const cashier = 'pagesSub/pay/paymentAllinpayCashier'
const resultPage = 'pagesSub/pay/paymentResult'

/** Service orders, with what the server takes for them. */
const orders = new Map<string, { id: string, payStatus: string, times: number }>()
let lastOrder = 0
function book() {
  const id = `SO${++lastOrder}`
  orders.set(id, { id, payStatus: '1', times: 0 })
  return id
}
/** A gateway's, in place of the service's own. */
const lost = new Body({ toJSON: () => ({ status: 504, error: 'Gateway Timeout' }) })

sandbox.get('/app/biz/benefit/userOrder/:id', async ({ params }) => {
  asked++
  // The state is copied before the wait, so an answer held up by `slow` tells what was true when
  // the question came. An order that is paid meanwhile still reads '1' in it.
  const order = { ...orders.get(params.id) }
  await slow
  if (broken) {
    unanswered++
    throw new Refusal('系统繁忙')
  }
  return order
})
sandbox.get('/app/biz/benefit/userOrder/pay', async ({ query, origin }) => {
  // Only WeChat payments hang here, so a test can show that another channel still works. Without a
  // promise in `silent`, this goes straight on.
  if (query.channelCode === 'WECHAT') await silent
  if (broken) throw new Refusal('系统繁忙')
  const order = orders.get(query.orderId)!
  const answer = startPayment(world, {
    orderNo: order.id, userId: '1', subject: '家庭保洁', amount: 88,
    isPaid: () => order.payStatus === '3',
    // `times` goes up with each payment taken, so an order paid twice shows as 2, which
    // `payStatus` alone would hide.
    paid: () => {
      order.payStatus = '3'
      order.times++
    },
  }, query, origin)
  // This comes after `startPayment`, so the server has already acted on the payment when it
  // refuses, or loses its answer below.
  if (refused) throw new Refusal('订单已支付')
  if (answerLost) {
    // Later questions about the order have to fail too, or the app would learn the outcome at once
    // by asking.
    broken = true
    return lost
  }
  return answer
})

/** How often the service was asked for an order. */
let asked = 0
/** Troubles on the way to the server. */
let slow: Promise<void> | undefined
let silent: Promise<void> | undefined
let broken = false
let unanswered = 0
let refused = false
let answerLost = false

/** What WeChat does with the payment handed to it. */
let inWechat: (reqsn: string) => unknown
const handed: string[] = []
/** The phone says when the app is left, and when the user is back from WeChat. */
function visitWechat() {
  lifecycle.emit('hide')
  lifecycle.emit('show')
}
let comesUp = true
wechat.replace({
  installed: async () => true,
  launchMiniProgram: async ({ path }) => {
    // The path is checked along the way: without a match, `exec` gives null, the destructuring
    // throws, and the launch fails. The amount 88 has to arrive as 8800.
    const [, reqsn] = /^pages\/orderDetail\/orderDetail\?reqsn=(\w+)&merchant=江畔生活服务&body=家庭保洁&trxamt=8800&sign=\w+$/.exec(path!)!
    handed.push(reqsn)
    // When `inWechat` rejects, the launch rejects with it, and the app is neither left nor shown
    // again.
    await inWechat(reqsn)
    if (comesUp) visitWechat()
  },
} as Wechat)
const payIt = (reqsn: string) => endTrade(world, reqsn, true)

/**
 * Paths on the stack have no leading slash, so tests compare them with `payingPage.slice(1)`.
 */
const onTop = () => pageStack.at(-1)!.path
const shows = (path: string) => waitFor(() => expect(onTop()).toBe(path))
const pay = (orderId: string) => serviceOrderPayment.pay(undefined, { orderId, amount: 88 })
/** The cashier's button, once its opener has spoken. */
async function confirm() {
  const button = await waitFor(() => page().getByRole('button', { name: '确认支付 ¥88.00' }))
  await waitFor(() => expect(button).toHaveProperty('disabled', false))
  fireEvent.click(button)
}
async function tapNotice(text: string, button: string) {
  await page().findByText(text)
  await tap(button)
}
/** Waits until it can be used. */
const keypad = () =>
  waitFor(() => expect(page().getByRole('button', { name: '1' }).getAttribute('aria-disabled')).toBe('false'))
async function enter(digits: string) {
  await keypad()
  for (const digit of digits) fireEvent.click(page().getByRole('button', { name: digit }))
}
const { recover } = serviceOrderPayment
const openKeys = () => storageKeys().filter(key => key.startsWith('payment-flow:'))
const leftOpen = () => openKeys().map(key => getStorage(key))

beforeAll(async () => {
  await openApp()
  await signIn()
})
beforeEach(async () => {
  // Empties the same array, since `launchMiniProgram` goes on pushing to it.
  handed.length = 0
  slow = silent = undefined
  broken = false
  refused = answerLost = false
  // An entry left by one test would be an open payment to the next one.
  openKeys().forEach(removeStorage)
  await openApp(payingPage)
})

test('one payment after the other, each with its own outcome and one success page', async () => {
  inWechat = payIt
  for (const order of [book(), book()]) {
    const outcome = pay(order)
    await confirm()
    expect(await outcome).toMatchObject({ status: 'success', payChannel: 1, outTradeNo: order })
    await shows(resultPage)
    page().getByText(order)
    page().getByText('微信支付')
    // The success page takes the cashier's place, so going back can't lead to a cashier that is
    // done.
    expect(pageStack.map(({ path }) => path)).not.toContain(cashier)
    await waitFor(() => expect(leftOpen()).toEqual([]))
    expect(await recover()).toEqual({ handled: false })
    await openApp(payingPage)
  }
})

test('who has seen the success isn\'t told of it again by an app that starts anew', async () => {
  inWechat = payIt
  const outcome = pay(book())
  await confirm()
  await outcome
  await shows(resultPage)
  // The entry outlives the success for a while, marked with `endedAt`. It has to be caught in that
  // state here, before it goes as in the test above.
  await waitFor(() => expect(leftOpen()).toMatchObject([{ endedAt: expect.any(Number) }]))
  const [key] = openKeys()
  // The new start knows only what is stored.
  setStorage(key, { ...getStorage<object>(key), createdAt: 1 })
  await openApp(payingPage)
  expect(await recover()).toEqual({ handled: false })
  expect(leftOpen()).toEqual([])
})

test('a payment left open isn\'t taken for that of another order or user', async () => {
  const [first, second] = [book(), book()]
  // WeChat opens and the user comes back, but nothing is paid.
  inWechat = () => {}
  const left = pay(first)
  await confirm()
  await waitFor(() => expect(handed).toHaveLength(1))
  await back()
  expect(await left).toMatchObject({ status: 'cancel' })
  // The page that asks on for the first payment is closed.
  await openApp(payingPage)
  // The money arrives only now, when no page is waiting for it.
  payIt(handed[0])

  const outcome = pay(second)
  await shows(cashier)
  // Leaves time for a wrong success to close the cashier: the first order is paid, but the second
  // one isn't.
  await wait(300)
  expect(onTop()).toBe(cashier)
  await back()
  expect(await outcome).toMatchObject({ status: 'cancel' })

  // Another user on the same phone must not be told of the first user's payment. It stays stored
  // until that user signs in again.
  await signIn('13800000002')
  expect(await recover()).toEqual({ handled: false })
  await signIn()
  expect(await recover()).toEqual({ handled: true, status: 'success' })
  await shows(resultPage)
  page().getByText(first)
  expect(JSON.parse(pageStack.at(-1)!.query.extra)).toEqual({ amount: 88 })
})

test('paid, and the cashier left before it knew: the success page opens once', async () => {
  const order = book()
  // Hides the counter of the same name within this test. Here it releases the answers that hang.
  let asked = () => {}
  inWechat = (reqsn) => {
    payIt(reqsn)
    // The answers of the order's state hang.
    slow = new Promise(resolve => (asked = resolve))
  }
  const outcome = pay(order)
  await confirm()
  await waitFor(() => expect(orders.get(order)!.times).toBe(1))
  await back()
  // Now the cashier's own call and this one both wait for the same payment. Both must answer
  // success, but only one of them may open the page.
  const shownAgain = recover()
  asked()
  expect(await outcome).toMatchObject({ status: 'success' })
  expect(await shownAgain).toEqual({ handled: true, status: 'success' })
  await shows(resultPage)
  // A second success page could come late, so the pages are counted only after a pause.
  await wait(1200)
  expect(pageStack.filter(({ path }) => path === resultPage)).toHaveLength(1)
})

/** An order whose payment was left open a while ago, as the phone keeps it. */
function leaveOpen() {
  const order = book()
  // Stands in for what an earlier run would have stored, so `recover` finds a payment that no open
  // cashier looks after.
  setStorage(`payment-flow:service-order:${order}:`, { outTradeNo: order, orderId: order, payChannel: 'WECHAT', createdAt: Date.now() - 9000 })
  return order
}
/**
 * Goes around the `paid` callback, so `times` stays 0.
 */
const payOutside = (order: string) => void (orders.get(order)!.payStatus = '3')

test('what the service answers late, from before the user paid and came back, counts for nothing', async () => {
  const order = leaveOpen()
  let answer = () => {}
  slow = new Promise(resolve => (answer = resolve))
  // `beforeEach` doesn't reset this counter, and the wait below needs the first question of this
  // test.
  asked = 0
  const end = recover()
  await waitFor(() => expect(asked).toBe(1))
  // The first question still waits for the old promise and will answer '1'. Questions from now on
  // are answered at once and see '3'.
  slow = undefined
  payOutside(order)
  visitWechat()
  // The outdated '1' arrives after the user's return. If it counted, the payment would not end as
  // a success.
  answer()
  expect(await end).toEqual({ handled: true, status: 'success' })
  await shows(resultPage)
  page().getByText('支付成功')
})

test('a page to which the user comes back asks anew for what another one has asked for meanwhile', async () => {
  const order = leaveOpen()
  // This promise never settles, so both calls below stay open. The last `recover` can succeed only
  // by asking again instead of joining them.
  slow = new Promise(() => {})
  void recover()
  await push(payingPage)
  void recover()
  await back()
  slow = undefined
  payOutside(order)
  expect(await recover()).toEqual({ handled: true, status: 'success' })
})

test('who goes elsewhere from the open cashier isn\'t called away, and hears of the payment on the way back', async () => {
  const order = book()
  inWechat = () => {}
  const outcome = pay(order)
  await confirm()
  await waitFor(() => expect(handed).toHaveLength(1))
  await push(payingPage)
  payIt(handed[0])
  // The cashier further down the stack still looks after this payment, so `recover` leaves it
  // alone here.
  expect(await recover()).toEqual({ handled: false })
  await wait(1200)
  expect(onTop()).toBe(payingPage.slice(1))
  await back()
  expect(await outcome).toMatchObject({ status: 'success' })
  await shows(resultPage)
  // Only the success page is left: neither the cashier nor the page that opened it lies below.
  expect(pageStack).toHaveLength(1)
})

test('a slow phone that takes its time to open WeChat isn\'t told to open it again; who is back may pay again once it is sure that they haven\'t', async () => {
  inWechat = () => {}
  // The launch succeeds, but the app isn't hidden, as on a phone where WeChat is slow to appear.
  comesUp = false
  const outcome = pay(book())
  await confirm()
  await waitFor(() => expect(handed).toHaveLength(1))
  await wait(3500)
  const asks = () => expect(page().getByRole('button', { name: '查询支付结果...' })).toHaveProperty('disabled', true)
  asks()
  letPass(wordTime)
  // The return that the launch didn't report. The button must still be disabled after it, since an
  // unpaid answer right after the return may be too early.
  visitWechat()
  await wait(1500)
  asks()
  letPass(wordTime)
  // Also puts the switch back for the tests that follow, because `beforeEach` doesn't.
  comesUp = true
  inWechat = payIt
  await confirm()
  expect(await outcome).toMatchObject({ status: 'success' })
  expect(handed).toHaveLength(2)
})

test('a second try gives up the order that came with the first', async () => {
  const calls: string[] = []
  setStorage('payment-flow:recharge', { outTradeNo: 'R1', createdAt: Date.now() })
  const outcome = unifiedPay(undefined, {
    scene: 'recharge',
    amount: 88,
    onlineChannelCode: 'ALIPAY',
    payOnline: {
      pendingKey: 'payment-flow:recharge',
      createOrder: async ({ payChannelCode }) => {
        calls.push(payChannelCode)
        // Already paid when it is created, so no other app has to open.
        return { code: 200, msg: '', data: { outTradeNo: 'R2', paid: true } }
      },
      queryOrder: async () => undefined,
      onCancelOrder: async ({ outTradeNo }) => {
        calls.push(outTradeNo)
        return { code: 200 }
      },
    },
  })
  await confirm()
  expect(await outcome).toMatchObject({ status: 'success', outTradeNo: 'R2' })
  // The order of the calls matters: R1 is cancelled before R2 is created, so there are never two
  // orders open to payment.
  expect(calls).toEqual(['R1', 'ALIPAY'])
})

test('an earlier order that the service keeps, since it has just been paid, is the payment: no other one is made', async () => {
  setStorage('payment-flow:recharge', { outTradeNo: 'R1', createdAt: Date.now() })
  let paid = false
  const outcome = unifiedPay(undefined, {
    scene: 'recharge',
    amount: 88,
    onlineChannelCode: 'ALIPAY',
    payOnline: {
      pendingKey: 'payment-flow:recharge',
      createOrder: () => Promise.reject(new Error('a second order')),
      // Says '1' until the cancelling is refused, and '3' from then on. The refusal alone doesn't
      // tell the outcome, but a new question does.
      queryOrder: async ({ outTradeNo }) => ({ outTradeNo, payStatus: paid ? '3' : '1' }),
      onCancelOrder: async () => {
        paid = true
        throw { code: 500, msg: '订单已支付' }
      },
    },
  })

  expect(await outcome).toMatchObject({ status: 'success', outTradeNo: 'R1' })
})

test('who opens the cashier with callbacks of their own hears of the payment, whatever number it goes by', async () => {
  const key = 'allinpay-cashier:bill'
  let isPaid = false
  appLinks.replace({ open: async () => void (isPaid = true) })
  const end = openAllinpayCashier({
    amount: 88, outTradeNo: 'BILL1', pendingStorageKey: key, paymentMethods: ['alipay'],
    createPayment: async () => ({ reqsn: 'T1' }),
    // Only T1, the number that `createPayment` answered, is ever paid. Asking for BILL1 would stay
    // pending forever.
    queryPaymentResult: async ({ outTradeNo }) => ({ trxStatus: isPaid && outTradeNo === 'T1' ? 'SUCCESS' : 'PENDING' }),
  })
  await confirm()
  expect(await end).toMatchObject({ type: 'paymentSuccess', payload: { outTradeNo: 'T1', paymentMethod: 'alipay' } })
  await shows(payingPage.slice(1))
  await waitFor(() => expect(getStorage(key)).toBe(''))
})

test('a cashier that nobody has opened, as after a restart, has nobody to pay for and goes', async () => {
  await openApp(`/${cashier}?amount=88&paymentMethods=wechat`)
  await shows('pages/home/home')
})

test('the server fails, WeChat refuses, then nobody can be asked: nobody pays twice', async () => {
  const order = book()
  const outcome = pay(order)
  broken = true
  await confirm()
  await tapNotice('系统繁忙', '重新支付')
  broken = false

  inWechat = () => Promise.reject({ errMsg: 'launch:fail' })
  await confirm()
  await tapNotice('拉起微信支付失败', '重新支付')

  // WeChat takes the money, but the answer to every question is lost.
  inWechat = (reqsn) => {
    payIt(reqsn)
    broken = true
    unanswered = 0
  }
  await confirm()
  // While `broken` is false, the matcher gets `false` and throws, so `waitFor` goes on. Failures
  // counted before WeChat was opened can't end the wait, since both values are set together.
  await waitFor(() => expect(broken && unanswered).toBeGreaterThan(0))
  expect(onTop()).toBe(cashier)
  broken = false
  expect(await outcome).toMatchObject({ status: 'success' })
  expect(orders.get(order)!.times).toBe(1)
})

test.each([false, true])('the balance pays after the password, and the success page opens once (refused all the same: %s)', async (isPaid) => {
  const order = book()
  // In the second run the server takes the money and then says that the order is already paid.
  // That must end as a success too.
  refused = isPaid
  const outcome = pay(order)
  await tap('余额支付')
  await confirm()
  await enter('135790')
  expect(await outcome).toMatchObject({ status: 'success', payChannel: 2, mode: 'instant' })
  await shows(resultPage)
  page().getByText('余额支付')
  await wait(500)
  expect(pageStack).toHaveLength(1)
  expect(orders.get(order)!.times).toBe(1)
})

test('the balance pays, and all answers are lost: nobody pays again, and the end is told by itself', async () => {
  const order = book()
  answerLost = true
  const outcome = pay(order)
  await tap('余额支付')
  await confirm()
  await enter('135790')
  await page().findByText('查询支付结果...')
  // An app that started anew now would still know of it.
  expect(leftOpen()).toMatchObject([{ outTradeNo: order, userId: '1' }])

  await back()
  // Paying the same order again opens no cashier while the first payment is undecided. It waits
  // for that one and gets the same outcome.
  const again = pay(order)
  await wait(1000)
  expect(onTop()).toBe(payingPage.slice(1))
  broken = false
  // Being online again makes the app ask at once.
  window.dispatchEvent(new Event('online'))
  expect(await Promise.all([outcome, again])).toMatchObject([{ status: 'success', payChannel: 2 }, { status: 'success', payChannel: 2 }])
  await shows(resultPage)
  expect(pageStack).toHaveLength(1)
  expect(orders.get(order)!.times).toBe(1)
})

test('nobody waits for a silent server: another way to pay is open at once, and so is the way back', async () => {
  let answer = () => {}
  silent = new Promise(resolve => (answer = resolve))
  const order = book()
  // The link holds JSON that is percent-encoded twice: `%2522` stands for `%22`, which is a quote,
  // and `%253A` for a colon. The group catches the number between the quotes.
  appLinks.replace({ open: async url => payIt(/reqsn%2522%253A%2522(\w+)%2522/.exec(url)![1]) })
  const outcome = pay(order)
  await confirm()
  await tap('支付宝支付')
  await confirm()
  expect(await outcome).toMatchObject({ status: 'success', channelCode: 'ALIPAY' })
  await shows(resultPage)

  await openApp(payingPage)
  const left = pay(book())
  await confirm()
  await back()
  expect(await left).toMatchObject({ status: 'cancel' })
  // Releases both WeChat requests at last. One payer has paid with Alipay and the other has left,
  // so neither answer may open WeChat.
  answer()
  await wait(300)
  expect(handed).toEqual([])
})

test('who closes the keypad may choose again; who resets the password while paying is asked for the new one', async () => {
  const order = book()
  const outcome = pay(order)
  await tap('余额支付')
  await confirm()
  fireEvent.click(await page().findByRole('button', { name: '关闭' }))
  await waitFor(() => expect(page().queryByRole('button', { name: '关闭' })).toBeNull())
  // Closing the keypad is a change of mind and not a failed payment.
  expect(page().queryByText('支付失败')).toBeNull()
  await confirm()
  await keypad()
  await tap('忘记密码?')
  await type('请输入验证码', '1234')
  await tap('下一步')
  // The same six digits twice: the new password and its repetition.
  await enter('135790135790')
  await tap('确认重置')
  await shows(cashier)
  // The keypad is there again without another tap on the cashier's button, so the payment goes on
  // where it stopped.
  await enter('135790')
  expect(await outcome).toMatchObject({ status: 'success', payChannel: 2 })
  await shows(resultPage)
})
