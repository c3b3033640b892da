/*
 * Plays payments of a service order from the choice of channel to the result page, against a
 * sandbox server and a replaced WeChat client. `pay` creates a trade through the sandbox's pay
 * route; `requestPayment` then hands the trade's number to `inWechat`, which a test sets
 * beforehand to act out what happens inside WeChat. Queries read the shared `order`, which becomes
 * paid when the trade ends. The delays, refusals and counters are shared too, so a test that needs
 * a certain value must set it first.
 */
import { waitFor } from '@testing-library/dom'
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { getCurrentScope, type EffectScope } from 'vue'
import { endTrade, providerOf, startPayment, tradesOf } from '~/sandbox/ground/payments'
import { dialogs, inPage, openApp, page, signIn, tap } from '~/test/app'
import { sandbox } from '~/test/sandbox'

// Runs before the imports, so a module that reads the user agent while it loads already finds the
// mini-program's. The app's own modules are imported dynamically below for the same reason.
vi.hoisted(() => Object.defineProperty(navigator, 'userAgent', { value: 'MicroMessenger miniProgram' }))
const { shownLoading } = await import('@/platform/dialogs')
const { parseMiniProgramAnswer } = await import('@/platform/miniProgram')
const { pageStack, relaunch } = await import('@/platform/pages')
const { setStorage } = await import('@/platform/storage')
const { wait } = await import('@/platform/timers')
const { weixinPay } = await import('@/platform/weixinPay')
const { getUserOrder, payUserOrder } = await import('@/features/serviceOrders/api/serviceOrder')
const { readServiceOrder } = await import('@/features/serviceOrders/orderPayment')
const { queryPaymentsNow } = await import('./queryPayments')
const { definePayment } = await import('./definePayment')
const { forgetPayments, paymentsFor } = await import('./ledger')
const { buildPaymentResultUrl } = await import('./results')

const { world } = sandbox
let order = { id: '1', payStatus: '1' }
let cancelled = 0
let refusals = 0
/** In ms. */
let answerDelay = 0
sandbox.get('/app/biz/benefit/userOrder/:id', async () => {
  // Counts down with each query: 1 makes the first query fail and the second succeed, while
  // `Infinity` makes them fail until a test sets another number.
  if (refusals-- > 0) throw new Error('down')
  // Copied before the delay, so the answer shows the order as it stood when the query arrived,
  // even if it is paid while the answer is on its way.
  const known = { ...order }
  await wait(answerDelay)
  return known
})
sandbox.get('/app/biz/benefit/userOrder/pay', ({ query, origin }) => startPayment(world, {
  orderNo: order.id, userId: '1', subject: '保洁', amount: 88,
  isPaid: () => order.payStatus === '3', onPaid: () => void (order.payStatus = '3'),
}, query, origin))

/**
 * WeChat's screen stays open until the returned promise settles; a rejection stands for a failed
 * or cancelled payment.
 */
let inWechat: (reqsn: string) => unknown
/**
 * `payByWeixin` passes this on as `isPaid`. With false, WeChat has returned without an error but
 * also without confirming the payment.
 */
let reportsInTime = true
weixinPay.replace({
  login: async () => ({ code: 'a code' }),
  async requestPayment(params) {
    // Only the number behind the prefix is the key under which `endTrade` finds the trade:
    // `prepay_id=17` gives `17`.
    await inWechat(params.package.replace('prepay_id=', ''))
    return reportsInTime
  },
})

const popup = { open: async () => ({ payChannel: 1 as const, channelCode: 'WECHAT', name: '', passwordVerified: false }) }
const usePayment = definePayment('weixin', {
  queryOrder: async () => readServiceOrder((await getUserOrder(order.id))!),
  onCancelOrder: async () => {
    cancelled++
    return { code: 200 }
  },
})
let leave: () => void
/**
 * Remembers the effect scope in which the payment is used, so that `leave` can stop it as if the
 * page were gone.
 */
function useHere() {
  const scope = getCurrentScope() as EffectScope
  leave = () => scope.stop()
  return usePayment()
}
const pay = () => inPage(useHere).pay(popup, {
  scene: 'order',
  amount: 88,
  number: order.id,
  createOrder: ({ payChannelCode, code }) => payUserOrder({ orderId: order.id, channelCode: payChannelCode }, code),
})

beforeAll(async () => {
  await openApp()
  await signIn()
})
beforeEach(async () => {
  // A new number for each test keeps payments of earlier orders from being taken for this one. The
  // first test gets order 2.
  order = { id: String(Number(order.id) + 1), payStatus: '1' }
  await openApp('/pagesSub/healthdiet/healthdiet')
})

test('a payment in WeChat succeeds although the first query about it fails', async () => {
  inWechat = reqsn => endTrade(world, reqsn, true)
  refusals = 1
  expect(await pay()).toEqual({ status: 'success' })
  await waitFor(() => page().getByText('支付成功'))
})

test('if the server reports the payment before WeChat does, no loading message covers the success page', async () => {
  let answer = () => {}
  // The trade ends at once, but the promise stays open until `answer` is called, so the server
  // knows of the payment first.
  inWechat = (reqsn) => {
    endTrade(world, reqsn, true)
    return new Promise<void>(resolve => (answer = resolve))
  }
  expect(await pay()).toEqual({ status: 'success' })
  answer()
  // Leaves time for whatever follows WeChat's late answer; without it, the check would run before
  // a loading message could appear.
  await wait(50)
  expect(shownLoading.value).toBeUndefined()
})

test('if the server reports the payment just after WeChat does, the user needn\'t wait for another query', async () => {
  answerDelay = 300
  inWechat = async (reqsn) => {
    // The trade ends at 600 ms and a query starts. WeChat closes at 700 ms, but the answer arrives
    // only at about 900 ms, so the app must wait for the query that is already running.
    await wait(2 * answerDelay)
    endTrade(world, reqsn, true)
    queryPaymentsNow()
    await wait(answerDelay / 3)
  }
  // If the payment takes longer than 3.5 seconds, `wait` wins the race and the comparison fails.
  expect(await Promise.race([pay(), wait(3500)])).toEqual({ status: 'success' })
  answerDelay = 0
})

test('if a query was answered with a failure just before WeChat took the money, the payment still succeeds', async () => {
  answerDelay = 300
  inWechat = async (reqsn) => {
    await wait(2 * answerDelay)
    // The query starting at 600 ms copies status 2, the money is taken at 700 ms, and the outdated
    // answer arrives at about 900 ms, after WeChat has reported success.
    order.payStatus = '2'
    queryPaymentsNow()
    await wait(answerDelay / 3)
    endTrade(world, reqsn, true)
  }
  expect(await pay()).toEqual({ status: 'success' })
  answerDelay = 0
})

test('if the user cancels the payment in WeChat, the app cancels the order', async () => {
  inWechat = () => Promise.reject({ errMsg: 'requestPayment:fail cancel' })
  await pay()
  expect(cancelled).toBe(1)
  await waitFor(() => page().getByText('已取消支付'))
})

test('an earlier payment that the app still has to cancel doesn\'t end the one that the user is just making for the same order', async () => {
  inWechat = () => Promise.reject({ errMsg: 'requestPayment:fail cancel' })
  // As long as no query succeeds, the app can't settle the first payment, which is therefore still
  // open when the second one starts.
  refusals = Infinity
  await pay()
  cancelled = 0
  inWechat = async (reqsn) => {
    // Queries work again while the user is in WeChat. The 300 ms give the app the opportunity to
    // deal with the earlier payment before the new one is paid.
    refusals = 0
    queryPaymentsNow()
    await wait(300)
    endTrade(world, reqsn, true)
  }
  const outcome = pay()
  await tap('重新支付', dialogs)
  expect(await outcome).toEqual({ status: 'success' })
  expect(cancelled).toBe(0)
})

test.each([true, false])('an order isn\'t cancelled if the user leaves right after paying (WeChat answers in time: %s)', async (inTime) => {
  reportsInTime = inTime
  // Holds the provider's report back, so the user leaves while the order still counts as unpaid.
  providerOf(world).reportDelay = 1500
  inWechat = reqsn => endTrade(world, reqsn, true)
  cancelled = 0
  void pay()
  await waitFor(() => expect(shownLoading.value).toBeDefined())
  if (!inTime) {
    // The late answer comes by way of an address instead. Its `mp_request_id` equals the stored
    // id, which ties it to the open request.
    setStorage('askedMiniProgram', { id: '1', asked: { action: 'requestPayment' } })
    parseMiniProgramAnswer('/?mp_pay_status=success&mp_request_id=1&_mp_ts=1')!.deliver()
  }
  await relaunch('/pages/home/home')
  leave()
  await waitFor(() => expect(order.payStatus).toBe('3'))
  expect(cancelled).toBe(0)
  providerOf(world).reportDelay = 0
  reportsInTime = true
  forgetPayments('')
})

test('after a payment on the provider\'s own page, this page closes and the result page opens once', async () => {
  providerOf(world).usesWebPage = true
  const outcome = pay()
  await waitFor(() => expect(pageStack.at(-1)!.path).toBe('pagesSub/pay/paymentWebview'))
  endTrade(world, [...tradesOf(world).keys()].at(-1)!, true)
  expect(await outcome).toEqual({ status: 'success' })
  await waitFor(() => page().getByText('支付成功'))
  expect(pageStack.map(({ path }) => path)).toEqual(['pagesSub/pay/paymentResult'])
  expect(paymentsFor('')).toEqual([])
})

test('the address of the result page contains all fields, even the empty ones', () => {
  // Decoded, the secondary action is `/pages/home/home` and `extra` is `{}`.
  expect(buildPaymentResultUrl()).toBe('/pagesSub/pay/paymentResult?status=pending&scene=generic&amount=&outTradeNo=&payChannel=WECHAT'
    + '&failReason=&paidAt=&primaryAction=&secondaryAction=%2Fpages%2Fhome%2Fhome&retryAction=&extra=%7B%7D')
})
