/*
 * Drives the running app through taps and typed text against a sandbox server and checks the pages
 * around a service order: paying, cancelling, moving, refunding and reviewing a visit. A test
 * usually takes a live order object out of the sandbox's world, sets its fields in place, opens
 * its page and then compares the page or that same object with what should have happened. Changing
 * the object while the page is open plays the part of another phone, the worker or the server. The
 * tests share one sign-in, the world and a clock offset, and some put their own handler in place
 * of a sandbox route.
 */
import { fireEvent, waitFor, within } from '@testing-library/dom'
import dayjs from 'dayjs'
import { beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { dictUtil } from '@/api/dictUtil'
import { openRecord } from '@/composables/openRecord'
import { lifecycle } from '@/platform/lifecycle'
import { back, pageStack, push } from '@/platform/pages'
import { wait } from '@/platform/timers'
import { beginPayment, recordEvidence } from '@/services/payment/ledger'
import { isOfflineSettled, payChannelLabel, type PaidWay } from '@/services/payment/payChannelLabel'
import { formatTime } from '@/utils/timeText'
import { addCard } from '~/sandbox/features/serviceOrders/cardOrders'
import { moveOn, serviceOrders, serviceOrdersOf } from '~/sandbox/features/serviceOrders/serviceOrders'
import { dictionariesOf } from '~/sandbox/ground/dictionaries'
import { endTrade, providerOf, tradesOf } from '~/sandbox/ground/payments'
import { FullAnswer, Refusal } from '~/sandbox/http'
import { dialogs, topPath, openApp, page, awaitPage, signIn, tap, type } from '~/test/app'
import { delayAnswers, loseAnswers, renumber, sandbox } from '~/test/sandbox'
import { payInWechat } from '~/test/wechat'
import { refundOf } from './OrderDetail/refundOf'

const { world } = sandbox

/**
 * The real function has to be taken before the replacement below, which would otherwise call
 * itself without end.
 */
const { now } = Date
/**
 * Milliseconds that tests add to the clock. With a deadline 60000 ms away, a value of 61000 puts
 * the order one second past it without waiting.
 */
let ahead = 0
// Only `Date.now()` jumps. `new Date()`, `dayjs()` and `setTimeout` keep real time, so after a
// jump a test still has to wait for a running timer to notice it.
Date.now = () => now() + ahead

/**
 * Returns the sandbox's own object, not a copy, so a field set on it is what the server answers
 * next. The first match wins.
 */
const orderOf = (name: string) => serviceOrdersOf(world).find(({ userId, serviceName }) => userId === '1' && serviceName === name)!
/**
 * The copy goes to the front of the list, so `orderOf` finds it before the original. The spread is
 * shallow: nested arrays such as `priceAdjustments` are still shared with the original order.
 */
function bookAnew(payBefore: number) {
  const order = { ...orderOf('冰箱除味清洗'), appointmentStatus: '1', payStatus: '1', payBefore }
  renumber(order)
  serviceOrdersOf(world).unshift(order)
  return order
}
/**
 * Retries until exactly one dialog text matches; no match, or several, fails the test when
 * `waitFor` gives up.
 */
const says = (text: string | RegExp) => waitFor(() => dialogs().getByText(text))
/**
 * Puts another page under the order's page, so that `back()` has somewhere to go and tests can
 * check that a finished order leads there. It returns once the order's details are shown, so a tap
 * can follow directly.
 */
const open = async (id: string) => {
  await openApp('/pagesSub/healthdiet/healthdiet')
  await push('/pagesOrder/orderDetail', { orderId: id })
  await waitFor(() => page().getByText('订单信息'))
}
async function chooseReason(placeholder: string, reason: string) {
  fireEvent.click(page().getByPlaceholderText(placeholder))
  await wait(50) // The last sheet may still be there for a moment.
  await tap(reason, dialogs)
}
/**
 * The array is read at the call but its last entry only after the cashier has opened, because the
 * fee is added on the way there. The wrapper lets the fee's effect on the order come 300 ms after
 * the payment, so the page must cope with an order that hasn't changed yet. The old `onPaid` is
 * saved first, or the wrapper would call itself.
 */
async function payFee({ priceAdjustments }: ReturnType<typeof orderOf>) {
  await awaitPage('pagesSub/pay/paymentAllinpayCashier')
  const fee = priceAdjustments.at(-1)!
  const { onPaid } = fee
  fee.onPaid = () => void setTimeout(onPaid!, 300)
  await payOnline()
}
async function payOnline() {
  // The pattern leaves the amount open, so this serves orders and fees alike.
  const button = await waitFor(() => page().getByRole('button', { name: /^确认支付 ¥/ }))
  // A click on a disabled button does nothing, so the click has to wait until the button is
  // enabled.
  await waitFor(() => expect(button).toHaveProperty('disabled', false))
  fireEvent.click(button)
}

beforeAll(async () => {
  await openApp()
  await signIn()
})
// Without the reset, a clock that an earlier test had moved forward would make fresh 60-second
// deadlines expire at once.
beforeEach(() => {
  ahead = 0
  renumber(...serviceOrdersOf(world))
})

// The third column lists the buttons in the order in which they stand in the bar. Since the joined
// text must be equal, an extra, missing or moved button fails the test too.
test.each([
  ['1', '待支付', '去支付 取消订单 再来一单'],
  ['3', '待服务', '再来一单 修改上门时间 申请退款'],
  ['4', '服务中', '再来一单 补差价'],
  ['5', '已完成', '再来一单 评价 补差价'],
  ['7', '待评价', '再来一单 评价'],
  ['10', '已退款', '再来一单'],
])('an order in state %s is called "%s" and has these buttons: %s', async (state, title, buttons) => {
  const order = orderOf('全屋深度保洁')
  // The deadline matters for state 1: had it passed, the page would cancel the order instead of
  // offering payment.
  Object.assign(order, { appointmentStatus: state, payBefore: Date.now() + 60000 })
  await open(order.id)
  page().getByRole('heading', { name: title })
  // The bar is looked up in the top page, since the page that `open` put underneath may be in the
  // document as well.
  const bar = document.querySelector<HTMLElement>('.page.top .total-bar')!
  expect(within(bar).getAllByRole('button').map(button => button.textContent).join(' ')).toBe(buttons)
})

test('an order that wasn\'t paid in time is cancelled only when the user sees its page', async () => {
  const order = orderOf('冰箱除味清洗')
  order.payBefore = Date.now() + 60000
  await open(order.id)

  // With another owner, the order no longer exists for this user. The tap must report that and
  // leave the order unpaid, after which the owner is put back.
  order.userId = 'nobody'
  await tap('去支付')
  await page().findByText('订单不存在')
  order.userId = '1'
  expect(order.appointmentStatus).toBe('1')

  await push('/pagesOrder/evaluation/index', { menuId: '101' })
  // The deadline was 60000 ms away, so it is now past, but another page covers the order. The real
  // wait of 1300 ms gives a countdown time to act, and it must not.
  ahead = 61000
  await wait(1300)
  expect(order.appointmentStatus).toBe('1')
  expect(topPath()).toBe('pagesOrder/evaluation/index')

  await back()
  await says('订单超时,已取消')
  expect(order.appointmentStatus).toBe('0')
  await awaitPage('pagesSub/healthdiet/healthdiet')
})

test('right after a payment, the order\'s page doesn\'t show the old state "to be paid", even while it loads', async () => {
  const order = orderOf('冰箱除味清洗')
  Object.assign(order, { appointmentStatus: '1', payStatus: '1', payBefore: Date.now() + 60000 })
  await openApp('/pagesSub/healthdiet/healthdiet')
  // The third argument is the brief record that a list would hand over. Its state stays "to be
  // paid" after the payment, so it is the stale value that must not reappear.
  await openRecord('/pagesOrder/orderDetail', { orderId: order.id }, { id: order.id, appointmentStatus: '1' })
  await tap('去支付')
  await payOnline()
  await awaitPage('pagesSub/pay/paymentResult')
  // The answer has to be held back before the tap on "查看订单"; otherwise the page could load before
  // the check for the old title.
  const letThrough = delayAnswers(`/userOrder/${order.id}`)
  await tap('查看订单')
  await awaitPage('pagesOrder/orderDetail')
  expect(page().queryByText('待支付')).toBeNull()
  letThrough()
  await waitFor(() => page().getByRole('heading', { name: '待服务' }))
})

test.each(['去支付', '再来一单'])('if a user leaves the page right after a tap on "%s", no other page opens', async (button) => {
  const order = orderOf('冰箱除味清洗')
  Object.assign(order, { appointmentStatus: '1', payStatus: '1', payBefore: Date.now() + 60000 })
  await open(order.id)
  await tap(button)
  await back()
  // Leaves time for a late navigation. Checking directly after `back()` would pass even if the
  // next page opened a moment later.
  await wait(500)
  expect(pageStack.map(({ path }) => path)).toEqual(['pagesSub/healthdiet/healthdiet'])
})

test('the reason that the user has written stays until the server has accepted it', async () => {
  const order = bookAnew(Date.now() + 60000)
  await open(order.id)
  // Holds back the order that "去支付" asks for, so the user can open the cancel sheet and choose a
  // reason meanwhile. When the answer comes, it must neither start the payment nor close the
  // sheet.
  const letThrough = delayAnswers(`/userOrder/${order.id}`)
  await tap('去支付')
  await tap('取消订单')
  await tap('其他')
  page().getByRole('radio', { name: '其他', checked: true })
  letThrough()
  await wait(500)
  await tap('确定')
  await says('请输入取消原因')
  await type('请填写取消原因', '冰箱卖掉了')
  // The first valid attempt is refused, so the typed reason must still be in the field for the
  // second one.
  sandbox.post('/app/biz/benefit/userOrder/cancelOrder', () => {
    throw new Refusal('系统繁忙')
  })
  await tap('确定')
  await says('系统繁忙')
  // Registers the sandbox's usual handlers again, which replaces the refusal above, so the next
  // tap succeeds.
  serviceOrders(sandbox)
  expect(page().getByPlaceholderText('请填写取消原因')).toHaveProperty('value', '冰箱卖掉了')
  await tap('确定')
  await says('取消成功')
  expect(order.appointmentStatus).toBe('0')
  await awaitPage('pagesSub/healthdiet/healthdiet')
})

test('an order can be cancelled even if the server has no list of reasons', async () => {
  const order = orderOf('冰箱除味清洗')
  Object.assign(order, { appointmentStatus: '1', payStatus: '1', payBefore: Date.now() + 60000 })
  const card = addCard(world, '1', '3', { payStatus: '1', payBefore: Date.now() + 60000 })
  // Both lists are emptied because the loop cancels a visit and a card order, each with its own
  // dictionary.
  Object.assign(dictionariesOf(world), { service_order_cancel_reason: {}, service_package_cancel_reason: {} })
  // Lists cached by earlier tests would hide the empty ones. The cache is cleared again when the
  // test ends, or later tests would find no reasons.
  dictUtil.clearAllDictCache()
  onTestFinished(dictUtil.clearAllDictCache)
  for (const address of [`/pagesOrder/orderDetail?orderId=${order.id}`, `/pagesOrder/cardOrder/orderDetail?orderId=${card.id}`]) {
    await openApp(address)
    await tap('取消订单')
    await tap('确定')
  }
  await waitFor(() => expect([order.appointmentStatus, card.payStatus]).toEqual(['0', '2']))
})

test('if an order was cancelled on another phone meanwhile, the page shows this', async () => {
  const order = orderOf('滚筒洗衣机清洗')
  Object.assign(order, { appointmentStatus: '1', payStatus: '1', payBefore: Date.now() + 60000 })
  await open(order.id)
  await tap('取消订单')
  await page().findByText('请选择取消原因')
  // The change comes after the sheet has opened, so the page still believes that the order can be
  // cancelled when the user confirms.
  order.appointmentStatus = '0'
  await tap('确定')
  // The user wanted the order cancelled and it is, so this counts as success; the page then
  // reloads and the sheet closes.
  await says('取消成功')
  await page().findByRole('heading', { name: '已取消' })
  await waitFor(() => expect(page().queryByRole('button', { name: '确定' })).toBeNull())
})

test('an order that was paid outside the app can\'t be changed in the app', async () => {
  const order = orderOf('灶具清洗')
  order.appointmentStatus = '3'
  await open(order.id)
  for (const button of ['修改上门时间', '申请退款']) {
    await tap(button)
    await says('线下结算订单请联系客服处理')
    expect(topPath()).toBe('pagesOrder/orderDetail')
  }
  // Opening the refund form directly, without the button, must lead back to the order too.
  await push('/pagesOrder/refundCom', { orderId: order.id })
  await awaitPage('pagesOrder/orderDetail')
})

test('after a tap, the app waits for the full order, since the list doesn\'t say how it was paid', async () => {
  const order = orderOf('灶具清洗')
  order.appointmentStatus = '3'
  const { id, appointmentStatus, serviceName } = order
  await openApp('/pagesSub/healthdiet/healthdiet')
  for (const button of ['修改上门时间', '申请退款']) {
    const letThrough = delayAnswers(`/userOrder/${id}`)
    // This record has no payment method, so the page can't yet know that the order was settled
    // offline. While the full order is held back, a tap may open neither the sheet of times nor
    // another page.
    await openRecord('/pagesOrder/orderDetail', { orderId: id }, { id, appointmentStatus, serviceName })
    await tap(button)
    await wait(300)
    expect([topPath(), page().queryByText('选择服务时间')]).toEqual(['pagesOrder/orderDetail', null])
    letThrough()
    await says('线下结算订单请联系客服处理')
    await back()
  }
})

test('the user can\'t choose the same time again; another time is booked after its fee is paid', async () => {
  const order = orderOf('日常保洁')
  // Despite its name, `today` is tomorrow's date, and `later` is the day after, which the sheet
  // calls "后天". Tomorrow at 00:00 is less than a day away at whatever hour the test runs, and
  // moving such a visit costs ¥10.00 here.
  const [today, later] = [1, 2].map(days => dayjs().add(days, 'day').format('YYYY-MM-DD'))
  Object.assign(order, { appointmentStatus: '3', appointmentDate: today, appointmentTime: `${today} 00:00-01:00` })
  async function choose() {
    await open(order.id)
    await tap('修改上门时间')
    await tap('后天')
    await tap('16:00-17:00')
  }
  await choose()
  // The order gets the chosen time only after the page has loaded with the old one, so the refusal
  // shows that the choice is compared with the current order.
  order.appointmentTime = `${later} 16:00-17:00`
  await tap('确定')
  await says(/预约时间一致/)
  await tap('确定', dialogs)

  order.appointmentTime = `${today} 00:00-01:00`
  await choose()
  await tap('确定')
  await says(/需支付费用 ¥10.00/)
  await tap('确认支付', dialogs)
  await payFee(order)
  await awaitPage('pagesOrder/orderDetail')
  await says('支付成功')
  // The new time appears only once the delayed `onPaid` from `payFee` has run, so the page has to
  // go on asking after it reports the payment.
  await waitFor(() => page().getAllByText(formatTime(`${later} 16:00-17:00`)))
  expect(page().getByText('补差价订单信息1')).toBeTruthy()
})

/**
 * Stops just before "确定" with a slot selected, so each test can change the order at the moment it
 * needs. The old time is returned to prove later that the visit wasn't moved.
 */
async function chooseLaterTime() {
  const order = orderOf('日常保洁')
  const appointmentTime = `${dayjs().add(1, 'day').format('YYYY-MM-DD')} 00:00-01:00`
  Object.assign(order, { appointmentStatus: '3', appointmentTime })
  await open(order.id)
  await tap('修改上门时间')
  await tap('后天')
  await tap('16:00-17:00')
  return { order, appointmentTime }
}

// The refund begins either before the first "确定" or between the question about the fee and its
// confirmation. Both ways must end without a change, and state 9 must not be overwritten.
test.each([false, true])('a visit can\'t be moved after its refund has begun (the user has seen the fee: %s)', async (isAsked) => {
  const { order, appointmentTime } = await chooseLaterTime()
  if (isAsked) {
    await tap('确定')
    await says(/需支付费用 ¥10.00/)
  }
  order.appointmentStatus = '9'
  await (isAsked ? tap('确认支付', dialogs) : tap('确定'))
  await says('情况有变化，本次操作未提交')
  await page().findByRole('heading', { name: '退款中' })
  expect(order).toMatchObject({ appointmentTime, appointmentStatus: '9' })
})

test('the user can\'t pay the fee for another time after the worker has come', async () => {
  const { order, appointmentTime } = await chooseLaterTime()
  await tap('确定')
  await says(/需支付费用 ¥10.00/)
  await tap('确认支付', dialogs)
  await waitFor(() => page().getByRole('button', { name: /^确认支付 ¥/ }))
  // The fee was created while the visit could still be moved, and the cashier is already open. The
  // payment itself must therefore be refused, not just the request for a new time.
  moveOn(world, order, '4')
  await payOnline()
  await says(/这笔费用已失效/)
  expect(order).toMatchObject({ appointmentTime, appointmentStatus: '4' })
})

test('a visit that was booked with a prepaid card is refunded after the fee is paid', async () => {
  const order = orderOf('滚筒洗衣机清洗')
  const soon = dayjs().add(3, 'hour')
  // A visit three hours away carries a fee of ¥10.00. As a prepaid card paid for it, the page
  // speaks of the returned use of the card and shows no amount of money.
  Object.assign(order, { appointmentStatus: '3', orderMethod: '2', payWay: '9', appointmentTime: soon.format('YYYY-MM-DD HH:mm') })
  await open(order.id)
  await tap('申请退款')
  await awaitPage('pagesOrder/refundCom')
  await page().findByText('退回卡券次数')
  await tap('提交')
  await says('请选择退款原因')
  await chooseReason('请选择退款原因', '重复付款')
  await tap('提交')
  await says('您将申请退回卡券次数，请确保符合退款规则')
  await tap('确定', dialogs)
  await says(/需支付手续费 ¥10.00/)
  await tap('确认支付', dialogs)
  await payFee(order)
  await waitFor(() => page().getByRole('heading', { name: '退款中' }))
  page().getByText('退款申请处理中，请耐心等待')
  page().getByText('退回卡券次数')
  expect(page().queryByText('退款金额')).toBeNull()
  // The form and the cashier must be gone from the stack, so the user can't go back to them.
  expect(pageStack).toHaveLength(1)
  // The sandbox completes the refund as its clock advances; opening the order again then shows the
  // final state.
  ahead = 61000
  await open(order.id)
  page().getByRole('heading', { name: '已退款' })
})

test('the form for a refund promises no amount, because the server may keep a part', async () => {
  const order = orderOf('滚筒洗衣机清洗')
  Object.assign(order, { appointmentStatus: '3', orderMethod: '1', payWay: '1' })
  await openApp(`/pagesOrder/refundCom?orderId=${order.id}`)
  await page().findByText('按退改规则计算')
  expect(page().queryByText('可退金额')).toBeNull()
})

test('the user can\'t pay the fee for a refund after the worker has come', async () => {
  const order = orderOf('滚筒洗衣机清洗')
  Object.assign(order, { appointmentStatus: '3', orderMethod: '2', appointmentTime: dayjs().add(3, 'hour').format('YYYY-MM-DD HH:mm') })
  // Counts calls to the route that would start the fee's payment. The page must stop before it,
  // since the worker has come between the question and the confirmation.
  const charged = vi.fn()
  sandbox.post('/app/biz/benefit/userOrder/confirmRefundPay', () => charged())
  await openApp(`/pagesOrder/refundCom?orderId=${order.id}`)
  await page().findByText('提交')
  await chooseReason('请选择退款原因', '重复付款')
  await tap('提交')
  await tap('确定', dialogs)
  await says(/需支付手续费 ¥10.00/)
  order.appointmentStatus = '4'
  await tap('确认支付', dialogs)
  await page().findByText('订单服务中，不能申请退款')
  expect(charged).not.toHaveBeenCalled()
})

// The provider is paid either directly or through a web page, and both ways must end on the same
// result page with the extra work marked as paid.
test.each([[false, '推荐使用微信支付'], [true, '支付宝快捷支付']])('the user pays for extra work (on a web page: %s)', async (onPage, method) => {
  providerOf(world).usesWebPage = onPage
  const order = orderOf('双面擦玻璃')
  await open(order.id)
  await tap('补差价')
  await type('请输入金额', '35')
  await tap('去支付')
  await says('请选择补差价原因')
  await chooseReason('请选择补差价原因', '更换配件')
  await tap('去支付')
  await awaitPage('pagesOrder/makePricePay')
  expect(page().getByRole('button', { name: '立即支付' })).toHaveProperty('disabled', true)
  await tap(method)
  await tap('立即支付')
  if (onPage) {
    await awaitPage('pagesSub/pay/paymentWebview')
    // A map keeps the order of insertion, so the last key is the newest trade. The web page can't
    // be operated here, so the test ends the trade itself.
    endTrade(world, [...tradesOf(world).keys()].at(-1)!, true)
  }
  await awaitPage('pagesSub/pay/paymentResult')
  page().getByText('¥35.00')
  await tap('查看订单')
  await waitFor(() => expect(page().getAllByText('更换配件').length).toBeTruthy())
  expect(order.priceAdjustments.at(-1)).toMatchObject({ payStatus: '3', realMoney: 35, reason: '2' })
})

test('after a lost answer, the page still shows the new time, and extra work isn\'t charged twice', async () => {
  const order = orderOf('日常保洁')
  // The old time is four days away, and moving the visit to tomorrow brings up no fee, unlike in
  // the tests above.
  const [soon, later] = [1, 4].map(days => dayjs().add(days, 'day').format('YYYY-MM-DD'))
  Object.assign(order, { appointmentStatus: '3', orderMethod: '1', appointmentTime: `${later} 08:00-09:00` })
  await open(order.id)
  await tap('修改上门时间')
  // Cuts off the year: "2030-05-09" becomes "05-09", the label of the day in the sheet.
  await tap(soon.slice(5))
  await tap('16:00-17:00')
  // The server makes the change but its answer gets lost once, so the page has to find out by
  // itself that the new time is booked.
  loseAnswers('/editAppointmentTime', 1)
  await tap('确定')
  await waitFor(() => expect(page().getAllByText(formatTime(`${soon} 16:00-17:00`)).length).toBeTruthy())
  await waitFor(() => expect(page().queryByRole('button', { name: '确定' })).toBeNull())

  // An unpaid extra with the same amount but another reason. It must not be mistaken for the
  // request that the loop below sends.
  const other = {
    id: '1', orderId: order.id, adjustmentAmount: 35, realMoney: 35, reason: '1', payStatus: '1', createTime: order.createTime!,
  }
  Object.assign(order, { appointmentStatus: '4', priceAdjustments: [other] })
  await open(order.id)
  await tap('去支付')
  await awaitPage('pagesOrder/makePricePay')
  expect(pageStack.at(-1)!.query).toMatchObject({ orderId: order.id, priceAdjustmentsId: other.id })
  loseAnswers('/servicePriceAdjustments', 1)
  // On the first visit the extra is created but the answer is lost; on the second the user enters
  // the same again. Both must lead to the one new entry, so the list keeps a length of 2.
  for (let visits = 0; visits < 2; visits++) {
    await open(order.id)
    await tap('补差价')
    await type('请输入金额', '35')
    await chooseReason('请选择补差价原因', '更换配件')
    // Limited to the sheet, because the page behind it has a "去支付" of its own for the unpaid
    // extra.
    await tap('去支付', () => within(page().getByRole('dialog')))
    await awaitPage('pagesOrder/makePricePay')
    expect(order.priceAdjustments).toHaveLength(2)
    expect(pageStack.at(-1)!.query.priceAdjustmentsId).toBe(order.priceAdjustments.find(({ id }) => id !== other.id)!.id)
  }
})

test('a sheet that loads late doesn\'t replace the one that the user is filling in', async () => {
  const order = orderOf('全屋深度保洁')
  Object.assign(order, { appointmentStatus: '5', ratingStars: undefined })
  await open(order.id)
  // The sheet for reviews needs this list, so it is still loading when the user opens the sheet
  // for extra work and types an amount.
  const letThrough = delayAnswers('/getAllDictByDictType')
  await tap('评价')
  await tap('补差价')
  await type('请输入金额', '35')
  letThrough()
  await wait(500)
  expect(page().queryByPlaceholderText('请输入评价内容')).toBeNull()
  expect(page().getByPlaceholderText<HTMLInputElement>('请输入金额').value).toBe('35')
})

test('the user can review a finished visit, and the review shows in the list of reviews', async () => {
  const order = orderOf('全屋深度保洁')
  Object.assign(order, { appointmentStatus: '7', ratingStars: undefined })
  await open(order.id)
  await tap('评价')
  await tap('确定')
  await says('请先评分')
  // The second radio stands for two stars. That is why the review is later found under "差评" and
  // not under "好评".
  fireEvent.click(page().getAllByRole('radio')[1])
  await tap('沟通不畅')
  await tap('迟到')
  await type('请输入评价内容', ' 等了很久 ')
  await tap('确定')
  await waitFor(() => page().getByText('我的评价'))
  // The tags are saved in the order of the taps, 7 before 6, and the blanks around the text are
  // cut. The list of reviews shows the same tags the other way round.
  expect(order).toMatchObject({ ratingStars: 2, commentTags: '7,6', commentContent: '等了很久' })

  await openApp(`/pagesOrder/evaluation/index?menuId=${order.menuId}`)
  await waitFor(() => page().getByText('等了很久'))
  await tap(/^好评\(\d+\)$/)
  await waitFor(() => expect(page().queryByText('等了很久')).toBeNull())
  await tap(/^差评\(\d+\)$/)
  const review = (await waitFor(() => page().getByText('等了很久'))).closest('article')!
  expect([...review.querySelectorAll('.me-tag')].map(tag => tag.textContent)).toEqual(['迟到', '沟通不畅'])
})

test.each(['', '1'])('an order that was paid on another phone can\'t be cancelled, even if its `payStatus` is "%s"', async (payStatus) => {
  const order = orderOf('冰箱除味清洗')
  Object.assign(order, { appointmentStatus: '1', payStatus: '1', payBefore: Date.now() + 60000 })
  const cancelled = vi.fn()
  sandbox.post('/app/biz/benefit/userOrder/cancelOrder', () => cancelled())
  await open(order.id)
  await tap('取消订单')
  await page().findByText('确定')
  // State 2 alone has to block the cancelling, whatever `payStatus` says. The change comes after
  // the sheet has opened, so the page must ask for the order again.
  Object.assign(order, { appointmentStatus: '2', payStatus })
  await tap('确定')
  await says('订单已支付，如需取消请申请退款')
  expect(cancelled).not.toHaveBeenCalled()
})

test('an order that was paid in the last seconds isn\'t cancelled, although its state is still "to be paid"', async () => {
  const order = orderOf('冰箱除味清洗')
  // The deadline has passed by the time the page loads, but `payStatus` 3 says that the order is
  // paid, so the page must not ask the server to expire it.
  Object.assign(order, { appointmentStatus: '1', payStatus: '3', payBefore: Date.now() })
  const cancelled = vi.fn()
  sandbox.get('/app/biz/benefit/userOrder/cancelOrderByZero', () => cancelled())
  await open(order.id)
  expect(cancelled).not.toHaveBeenCalled()

  order.payBefore = Date.now() + 60000
  await open(order.id)
  await tap('去支付')
  await says('订单已支付，状态稍后更新')
  await wait(500)
  expect(topPath()).toBe('pagesOrder/orderDetail')
})

test('a phone doesn\'t cancel the order that it has just paid, even if the payment provider confirms the payment late', async () => {
  const order = bookAnew(Date.now() + 60000)
  const cancelled = vi.fn()
  sandbox.get('/app/biz/benefit/userOrder/cancelOrderByZero', () => cancelled())
  let tell = () => {}
  // Imitates a switch to WeChat and back without a confirmed payment. `tell` keeps the trade's
  // number from the path, so the test can confirm it later.
  payInWechat.mockImplementationOnce(async ({ path }) => {
    tell = () => endTrade(world, /reqsn=(\w+)/.exec(path!)![1], true)
    lifecycle.emit('hide')
    lifecycle.emit('show')
  })
  await open(order.id)
  await tap('去支付')
  await payOnline()
  await page().findByText(/已支付的请稍候/)
  // At most four of the 60 seconds are left when the user returns. The app has to query the
  // payment instead of cancelling the order.
  ahead = 56000
  await back()
  await says('支付时间已过，正在查询支付结果')
  expect(cancelled).not.toHaveBeenCalled()
  tell()
  await awaitPage('pagesSub/pay/paymentResult')
})

test('a user who may just have paid is warned before they cancel; after that, the app no longer queries the payment', async () => {
  const { id: number } = bookAnew(Date.now() + 60000)
  const cancelled = vi.fn()
  sandbox.post('/app/biz/benefit/userOrder/cancelOrder', () => cancelled())
  // Writes the trace of an opened payment straight into the ledger, as if the user had left the
  // app while paying. The key starts with the word that `serviceOrders` passes as `payment`.
  recordEvidence(beginPayment({ thing: `service-order:${number}:`, amount: 5, way: 'app', number }), 'opening', { number })
  await open(number)
  await page().findByText(/已支付的请稍候/)
  await tap('取消订单')
  await page().findByText('暂未查到支付结果，已支付的请勿取消订单')
  await tap('确定')
  await waitFor(() => expect(cancelled).toHaveBeenCalled())
  await waitFor(() => expect(page().queryByText(/已支付的请稍候/)).toBeNull())
})

test('if the user has opened the payment app but not paid, the order is cancelled in the end', async () => {
  const order = bookAnew(Date.now() + 60000)
  const cancelled = vi.fn()
  sandbox.get('/app/biz/benefit/userOrder/cancelOrderByZero', () => cancelled())
  payInWechat.mockResolvedValueOnce(undefined)
  await open(order.id)
  await tap('去支付')
  await payOnline()
  await page().findByText(/未支付的可重新支付/)
  // Each payment's id starts with its time in milliseconds, so subtracting an hour makes the
  // attempt old: 1700003600000 becomes 1700000000000. An old attempt without a payment no longer
  // holds up the expiry.
  localStorage.setItem('payments', localStorage.getItem('payments')!.replaceAll(/"id":"(\d+)/g, (_, time) => `"id":"${time - 3600 * 1000}`))
  // Browsers send this event only to other documents of the same origin, so the test must send it
  // itself to make the app read the changed ledger.
  window.dispatchEvent(new StorageEvent('storage', { key: 'payments' }))
  order.payBefore = Date.now() - 1000
  await back()
  await waitFor(() => expect(cancelled).toHaveBeenCalled())
  await awaitPage('pagesSub/healthdiet/healthdiet')
})

test('the user can\'t review a visit after a refund has begun, since the review would stop the refund', async () => {
  const order = orderOf('全屋深度保洁')
  Object.assign(order, { appointmentStatus: '5', ratingStars: undefined })
  // This handler accepts any review and would overwrite the order, so only the app's own check can
  // keep state 9 intact.
  sandbox.put('/app/biz/benefit/userOrder', ({ body }) => void Object.assign(order, body))
  await open(order.id)
  await tap('评价')
  fireEvent.click((await page().findAllByRole('radio'))[0])
  order.appointmentStatus = '9'
  await tap('确定')
  await says('订单状态有变化，不能再评价')
  await page().findByRole('heading', { name: '退款中' })
  expect(order.appointmentStatus).toBe('9')
})

// `payWay` takes precedence over `channelCode`, and blanks and case don't matter. " Offline"
// therefore counts as settled offline, while a channel code "OFFLINE_2" doesn't and gets the
// general label.
test.each<[PaidWay | undefined, string, boolean]>([
  [{ channelCode: ' wechat ' }, '微信支付', false],
  [{ channelCode: 'WECHAT', payWay: 'balance' }, '余额支付', false],
  [{ channelCode: 'ALIPAY', payWay: '9' }, '卡券支付', false],
  [{ payWay: ' Offline' }, '线下结算', true],
  [{ channelCode: 'OFFLINE_2' }, '在线支付', false],
  [undefined, '在线支付', false],
])('the payment method of the order %j is called "%s"', (order, label, offline) => {
  expect([payChannelLabel(order), isOfflineSettled(order)]).toEqual([label, offline])
})

// A cancelled order without a payment has no method, whereas a paid one whose method is unknown
// falls back to the general label.
test.each([['1', '无'], ['3', '在线支付']])('a cancelled visit with the `payStatus` "%s" was paid by: %s', async (payStatus, way) => {
  const order = orderOf('冰箱除味清洗')
  Object.assign(order, { appointmentStatus: '0', payStatus, channelCode: '', payWay: '' })
  await open(order.id)
  expect(page().getByText('支付方式').nextElementSibling?.textContent).toBe(way)
})

// A given `refundMoney` wins even if it is 0, although 20 - 0 would be 20. Otherwise the refund is
// the difference, 100.1 - 30 = 70.1, never below 0, and 0 if the final amount isn't known.
test.each([
  [{ refundMoney: 0, realMoney: 20, finallyRealMoney: 0 }, 0],
  [{ realMoney: 100.1, finallyRealMoney: 30 }, 70.1],
  [{ realMoney: 20, finallyRealMoney: 30 }, 0],
  [{ realMoney: 20 }, 0],
])('with the order %j, the refund is ¥%d', (order, refund) => expect(refundOf({ id: '1', ...order })).toBe(refund))

test('the user reads why the fee for another time can\'t be paid, or that it has risen', async () => {
  const order = orderOf('日常保洁')
  const tomorrow = dayjs().add(1, 'day').format('YYYY-MM-DD')
  Object.assign(order, { appointmentStatus: '3', appointmentDate: tomorrow, appointmentTime: `${tomorrow} 00:00-01:00` })
  // The server's reason is shown as it is, but "操作成功" without any data would mislead, so the app
  // uses its own text. In the third case the fee was ¥10.00 when the user agreed and is now 30, so
  // they must agree again.
  const answers = [
    [{ msg: '改约名额已满' }, '改约名额已满'], [{ msg: '操作成功' }, '创建支付订单失败'],
    [{ data: { priceAdjustmentsId: '1', adjustmentAmount: 30 } }, '应付金额已由 ¥10.00 变为 ¥30.00，是否继续支付？'],
  ] as const
  for (const [answer, message] of answers) {
    await open(order.id)
    sandbox.post('/app/biz/benefit/userOrder/confirmReschedulePay', () => new FullAnswer(answer))
    await tap('修改上门时间')
    await tap('后天')
    await tap('15:00-16:00')
    await tap('确定')
    await says(/需支付费用 ¥10.00/)
    await tap('确认支付', dialogs)
    await says(message)
  }
})

test('if the server refuses to cancel an expired order, the user reads why; if there is no such order, the page says so', async () => {
  const order = bookAnew(Date.now() - 1000)
  let refused = 0
  sandbox.get('/app/biz/benefit/userOrder/cancelOrderByZero', () => {
    refused++
    throw new Refusal('订单正在确认支付结果')
  })
  await open(order.id)
  await says('订单正在确认支付结果')
  page().getByRole('heading', { name: '待支付' })
  // Long enough for a countdown to fire several times; a page that retried on every tick would
  // exceed the limit below.
  await wait(2500)
  expect(topPath()).toBe('pagesOrder/orderDetail')
  // The end of an earlier test's payment may load the page a second time, but the app doesn't go on trying.
  expect(refused).toBeLessThan(3)

  // Without an order there is no deadline either, so no dialog may speak of a timeout.
  sandbox.get('/app/biz/benefit/userOrder/:id', () => null)
  await openApp('/pagesOrder/orderDetail?orderId=1')
  await page().findByText('订单不存在')
  expect(dialogs().queryByText(/超时/)).toBeNull()
})
