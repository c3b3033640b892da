/*
 * Drives the app's payment pages against a sandbox server whose answers are changed, delayed or
 * lost, and checks that prices, order numbers and coupons still come out right. A typical test
 * prepares a record in `world`, changes an answer with `rewrite`, opens a page and goes on to the
 * cashier; then it checks what the user reads or what the sandbox has stored. The tests share
 * `world` and the sign-in of `beforeAll`, while the changes made by `rewrite` are taken back after
 * each test. The first and the last test call the functions directly, without pages.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import dayjs from 'dayjs'
import { afterEach, beforeAll, expect, test } from 'vitest'
import { formatServiceAddress, listUserAddressManage } from '@/api/address'
import { envConfig } from '@/envConfig'
import { toCardPayment, toServicePayment } from '@/features/serviceOrders/orderPayment'
import { dueOf } from '@/features/venues/venuePayment'
import { back, reopenPages, topPage } from '@/platform/pages'
import { setStorage } from '@/platform/storage'
import { childcareEnrollmentsOf } from '~/sandbox/features/childcare/childcare'
import { allBillsOf } from '~/sandbox/features/fees/propertyFees'
import { addCard, cardsOf } from '~/sandbox/features/serviceOrders/cardOrders'
import { bookOrder, serviceOrdersOf } from '~/sandbox/features/serviceOrders/serviceOrders'
import { chargeOrdersOf } from '~/sandbox/features/servicePoint/chargeOrders'
import { washCarOrdersOf } from '~/sandbox/features/washCar/washCarOrders'
import { washPackagesOf } from '~/sandbox/features/washCar/washCarPackages'
import { couponsOf } from '~/sandbox/ground/coupons'
import { endTrade, tradesOf } from '~/sandbox/ground/payments'
import { confirmPayment, dialogs, enterPayPassword, openApp, page, awaitPage, signIn, tap, type } from '~/test/app'
import { delayAnswers, loseAnswers, rewriteAnswers, sandbox } from '~/test/sandbox'
import { payInWechat } from '~/test/wechat'
import { restorePayments } from './ledger'
import { addTry, applyEvidence, type Try } from './rules'

const { world } = sandbox
const cashier = 'pagesSub/pay/paymentAllinpayCashier'
const day = dayjs().add(2, 'day').format('YYYY-MM-DD')
/**
 * Retries until the button exists and is neither disabled nor loading. A click that came earlier
 * could get lost, because the page may still be loading its data.
 */
const press = async (name: string | RegExp) => fireEvent.click(await waitFor(() => {
  const button = page().getByRole('button', { name })
  expect(button.matches(':disabled, .van-button--loading')).toBe(false)
  return button
}))
/**
 * Returns the whole text of the confirm button, which includes the amount, so callers check it
 * with `toContain`.
 */
async function dueAtCashier() {
  await awaitPage(cashier)
  return (await page().findByRole('button', { name: /^确认支付/ })).textContent
}

let cleanups: (() => void)[] = []
/**
 * Takes the same arguments as `rewriteAnswers`, but also notes how to undo the change, so a test
 * that fails halfway leaves no changed answers to the next one.
 */
const rewrite = (...change: Parameters<typeof rewriteAnswers>) => void cleanups.push(rewriteAnswers(...change))

beforeAll(async () => {
  await openApp()
  await signIn()
})
afterEach(() => {
  // The last change is undone first, because a later one may have been made on top of an earlier
  // one.
  cleanups.reverse().forEach(cleanUp => cleanUp())
  cleanups = []
})

// A visit and a card treat a `realMoney` of 0 as missing and take `orderMoney`, here 148, whereas
// a court takes the 0 as its price. Without any usable amount, a court's price is `undefined`, so
// that it differs from a free one: `amount: ''` gives `undefined`, but `'0.00'` gives 0.
test.each([
  [{ realMoney: 0, orderMoney: 148 }, 148, 148, 0], [{ realMoney: '', orderMoney: '148.00' }, 148, 148, undefined],
  [{ realMoney: 108, orderMoney: 148 }, 108, 148, 108], [{ realMoney: 40, amount: 0 }, 40, 40, 40],
  [{ realMoney: 32, amount: 40 }, 32, 32, 32], [{ amount: '' }, 0, 0, undefined], [{ amount: '0.00' }, 0, 0, 0],
])('an order with %o costs ¥%d as a visit, ¥%d as a prepaid card, and ¥%s as a court', (order, visit, card, court) => {
  // The records have just the fields that matter here, and `as never` lets them pass as the
  // parameter of all three functions.
  const known = { id: '1', ...order } as never
  expect([toServicePayment(known).amount, toCardPayment(known).amount, dueOf(known)]).toEqual([visit, card, court])
})

test('a visit without an amount to pay costs its list price, and the server may send the time left to pay as a text', async () => {
  const [address] = await listUserAddressManage()
  const order = bookOrder(world, '1', '10012', {
    appointmentTime: `${day} 13:00-14:00`, addressId: address.id, address: formatServiceAddress(address),
    contactPerson: '王晓梅', contactPhone: '1',
  } as Parameters<typeof bookOrder>[3])
  // 890 seconds are 14:50. The test looks for any time from 14:00 to 14:59, because the countdown
  // may already be running.
  rewrite(`/userOrder/${order.id}`, data => ({ ...data, realMoney: 0, payTimeOutCountDown: '890' }))
  rewrite('/userOrder/list', row => row.id === order.id ? { ...row, realMoney: 0 } : row)
  await openApp(`/pagesOrder/pay/pay?orderId=${order.id}`)
  await page().findByText(/14:\d\d/)
  expect(page().getByText('¥128.00')).toBeTruthy()
  await openApp(`/pagesOrder/orderDetail?orderId=${order.id}`)
  await page().findByText('去支付')
  // Earlier pages may still be in the document, so the price is read from the top page.
  expect(document.querySelector('.page.top .total-bar')!.textContent).toContain('¥128.00')
  await openApp('/pages/car/order?types=1')
  await page().findByText('¥128.00')
})

test('a car wash is paid before it starts, even if its order has no price and no payment state', async () => {
  // This changes the answer, not the sandbox's record. The cashier must therefore get its ¥10.00
  // from somewhere other than the order's `amount`.
  rewrite('/serviceWashCarOrder/order/create', data => ({ ...data, amount: 0, payStatus: '' }))
  await openApp('/pagesSub/washCar/detail?machineno=200001')
  await press(/选择支付方式/)
  expect(await dueAtCashier()).toContain('¥10.00')
  expect(washCarOrdersOf(world)[0].payStatus).toBe('0')
})

test('a package of car washes is ordered only once, even if the server lists only paid packages', async () => {
  const listed = washPackagesOf(world).length
  sandbox.get('/app/serviceWashCarPackageOrder/list', () => {
    // The filter runs at each request, so the unpaid package of the first round is missing from
    // the list when the second round begins.
    const rows = washPackagesOf(world).filter(({ payStatus }) => payStatus === '1')
    return { rows, total: rows.length } as never
  })
  await openApp('/pagesSub/washCar/packageOrderBuyDetail')
  await tap('自助工位 3 次卡')
  // The first round leaves the cashier without paying. The second one stays there, and the payment
  // follows after the loop.
  for (const way of ['left', 'paid']) {
    await press('立即购买')
    await awaitPage(cashier)
    if (way === 'left') await back()
  }
  await tap('余额支付')
  await confirmPayment('24.00')
  await enterPayPassword()
  await awaitPage('pagesSub/washCar/packageOrder')
  // Two orders would make this `listed + 2`.
  expect(washPackagesOf(world)).toHaveLength(listed + 1)
})

test('a child care enrolment without a price in its record costs as much as its package', async () => {
  // Taking both price fields out of the object leaves `data` without them.
  rewrite('/enrollment/my-list', ({ packagePrice: _, orderMoney: _money, ...data }) => data)
  const wishes = { babyName: '朵朵', babyBirthday: '2025-01-02', babyGender: '1', parentName: '王晓梅', parentPhone: '13800000001' }
  // With the draft stored beforehand, the form is already filled in, and the test can go through
  // its steps without typing.
  setStorage('draft:1:childcareEnrollment', {
    changes: Object.fromEntries(Object.entries(wishes).map(([name, value]) => [name, ['', value]])),
  })
  await openApp('/pagesChildcare/pages/enrollment?classId=12&packageId=121')
  await tap('下一步')
  await page().findByPlaceholderText('请输入宝宝姓名')
  await tap('下一步')
  fireEvent.click(await page().findByRole('checkbox'))
  // The price is read from the form rather than written here, so the test compares what two pages
  // show and doesn't depend on the sandbox's price list.
  const price = /¥[\d.]+/.exec((await page().findByText('实付：')).textContent)![0]
  await press(/^提交并支付/)
  expect(await dueAtCashier()).toContain(price)
})

test('a child care payment is queried by the number that the server has given it, whatever the name of that field', async () => {
  const [known] = childcareEnrollmentsOf(world)
  // For an enrolment, `payStatus` '1' means unpaid and '3' paid, unlike a package of car washes,
  // where '1' means paid.
  const enrollment = { ...known, enrollNo: 'TY9', status: '01', payStatus: '1', packagePrice: 2680, createTime: '2026-05-02 09:30:00' }
  childcareEnrollmentsOf(world).unshift(enrollment)
  // The number moves from `outTradeNo` to `orderCode`, and the old field is gone from the answer.
  rewrite('/enrollment/pay/create', ({ outTradeNo: orderCode, ...data }) => ({ ...data, orderCode }))
  const queries: string[] = []
  rewrite('/enrollment/pay/query', (data) => {
    queries.push('by its number')
    return data
  })
  await openApp('/pagesChildcare/pages/enrollment-success?enrollNo=TY9')
  await press(/支付/)
  await awaitPage(cashier)
  await confirmPayment()
  await waitFor(() => expect(queries.length).toBeGreaterThan(0))
})

/**
 * Puts an unpaid enrolment in front of the others. It is a copy without an `order`, so it starts
 * without an earlier payment.
 */
function enroll(enrollNo: string) {
  const enrollment = {
    ...childcareEnrollmentsOf(world).at(-1)!, enrollNo, order: undefined, status: '01', payStatus: '1', packagePrice: 2680,
    createTime: '2026-05-02 09:30:00',
  }
  childcareEnrollmentsOf(world).unshift(enrollment)
  // Here, cancelling the payment also ends the enrolment itself. The '04' makes such a call
  // visible to the test afterwards. The comma expression returns the answer unchanged.
  rewrite('/enrollment/pay/cancelPending', data => (enrollment.status = '04', data))
  return enrollment
}

test('another try to pay doesn\'t cancel an enrolment, and a paid one isn\'t paid again while its record still says "unpaid"', async () => {
  const enrollment = enroll('TY10')
  // The first payment fails to open. The second one ends without telling any result, so the app
  // has to ask the server. Later calls get the usual mock again.
  payInWechat.mockImplementationOnce(() => Promise.reject({ errMsg: 'launch:fail' })).mockImplementationOnce(async () => undefined as never)
  await openApp('/pagesChildcare/pages/enrollment-success?enrollNo=TY10')
  await press('去支付')
  await confirmPayment('2680.00')
  await tap('重新支付')
  await confirmPayment('2680.00')
  await page().findByText(/已支付的请稍候/)
  // From here on, the record says "unpaid" whatever the sandbox has stored.
  rewrite('/enrollment/TY10', data => ({ ...data, payStatus: '1' }))
  await confirmPayment('2680.00')
  await awaitPage('pagesChildcare/pages/enrollment-success')
  // A `status` that is still '01' shows that no try has called `cancelPending`, which would have
  // set '04'.
  expect(enrollment).toMatchObject({ status: '01', payStatus: '3' })
  await page().findByText('已支付')
  expect(page().queryByText('去支付')).toBeNull()
})

test('a payment at a merchant is queried by the order\'s own code, not by the provider\'s number', async () => {
  // Each default falls back on the field before it, so `orderCode` gets the number under whichever
  // of the four names it came. For example, `{ outTradeNo: 'A1' }` becomes `{ tradeNo: 'T9',
  // orderCode: 'A1' }`. As 'T9' is made up here, the app has to choose `orderCode`.
  rewrite('/charge/order/pay', ({ outTradeNo, tradeNo = outTradeNo, orderNo = tradeNo, orderCode = orderNo, ...data }) =>
    ({ ...data, tradeNo: 'T9', orderCode }))
  await openApp('/pagesCharge/servicePoint/pay?servicePointId=1')
  await type('0.00', '26')
  await press('立即支付')
  await awaitPage(cashier)
  await confirmPayment('26.00')
  await awaitPage('pagesSub/pay/paymentResult')
})

test('a car wash and a prepaid card can be paid even if the server\'s records come without their ids', async () => {
  rewrite('/queryWashCarDeviceByMachineno', ({ machineno: _, ...data }) => data)
  await openApp('/pagesSub/washCar/detail?machineno=200001')
  await press(/选择支付方式/)
  await awaitPage(cashier)
  // The order can be paid for another 15 minutes (900000 ms).
  const card = addCard(world, '1', '6', { payBefore: Date.now() + 900000, payStatus: '1', orderMoney: 398 })
  rewrite(`/servicePackageOrder/${card.id}`, ({ id: _, ...data }) => data)
  await openApp(`/pagesOrder/cardOrder/orderDetail?orderId=${card.id}`)
  await press('去支付')
  await confirmPayment('398.00')
  await awaitPage('pagesSub/pay/paymentResult')
  expect(card.payStatus).toBe('3')
})

test('if the user leaves before a slow server has answered, they can use their coupon again', async () => {
  const coupon = couponsOf(world).find(({ couponName }) => couponName === '邻里食堂立减券')!
  await openApp('/pagesCharge/servicePoint/pay?servicePointId=1')
  await type('0.00', '26')
  await tap('不使用优惠券')
  await tap(coupon.couponName!)
  await tap('立即支付')
  await tap('支付宝支付')
  // Only the answer is held back. The server has already made the order, which is why the coupon
  // counts as used two lines below.
  const answer = delayAnswers('/charge/order/pay')
  await confirmPayment('21.00')
  await waitFor(() => expect(coupon.used).toBe(true))
  await back()
  // The order's number arrives with this answer, after the user has left. The app must still
  // cancel the order then, or the coupon would stay used.
  answer()
  await waitFor(() => expect(coupon.used).toBe(false))
  // For these orders, '2' is the state after the cancellation.
  expect(chargeOrdersOf(world)[0].payStatus).toBe('2')
})

test('the coupon of an unpaid order can be used again, even if the phone closed the app while the payment app was open', async () => {
  const coupon = couponsOf(world).find(({ couponName }) => couponName === '邻里食堂立减券')!
  // The payment app opens but reports nothing, so the payment stays at the stage "opened".
  payInWechat.mockImplementationOnce(async () => undefined as never)
  await openApp('/pagesCharge/servicePoint/pay?servicePointId=1')
  const form = topPage()!
  await type('0.00', '26')
  await tap('不使用优惠券')
  await tap(coupon.couponName!)
  await tap('立即支付')
  await confirmPayment('21.00')
  await waitFor(() => expect(localStorage.payments).toContain('"opened"'))
  // Keeps what the phone has stored at this moment, so that it can be put back after `openApp`, as
  // if the app had been closed in the middle of the payment.
  const kept = { ...localStorage }
  const answer = delayAnswers('/charge/order/cancelPending')
  await openApp()
  Object.assign(localStorage, kept)
  // The ledger holds its payments in memory, so it must read the storage again to notice what was
  // put back.
  restorePayments()
  await reopenPages([form])
  answer()
  await waitFor(() => expect(coupon.used).toBe(false))
})

test('if an earlier payment for one month succeeds late, the bill of another month isn\'t shown as paid', async () => {
  // Takes the first two unpaid bills of the house. A payment's subject contains the ids of its
  // bills, so these two count as different things to pay.
  const [november, december] = allBillsOf(world).get('91')!.filter(({ payStatus }) => payStatus === 0)
  payInWechat.mockImplementationOnce(async () => undefined as never)
  const pay = async ({ id }: { id: string }) => {
    await openApp(`/pagesSub/pfp/pay?houseId=91&billIds=${id}`)
    await press('立即缴费')
    await awaitPage(cashier)
  }
  await pay(november)
  await confirmPayment()
  await waitFor(() => expect(localStorage.payments).toContain('"opened"'))
  // A Map keeps the order of insertion, so the last key is the trade just begun for the first
  // bill. It must be read before the second bill is opened.
  const trade = [...tradesOf(world).keys()].at(-1)!
  await pay(december)
  endTrade(world, trade, true)
  await dialogs().findByText(/^上一笔 ¥[\d.]+ 已支付成功$/)
  // The user is told of the earlier success but stays at the second bill, which is still to be
  // paid.
  expect(topPage()!.path).toBe('pagesSub/pfp/pay')
})

test('the same visit is ordered only once, even if its record lacks the coupon that was sent', async () => {
  const info = JSON.stringify({ id: '10012', chargesKey: '3小时', chargesValue: '128', title: '日常保洁', serviceId: '1001' })
  await openApp(`/pagesOrder/pay/index?info=${encodeURIComponent(info)}&menuName=${encodeURIComponent('日常保洁')}&menuId=101`)
  await tap('请选择上门时间')
  await tap('后天')
  await tap('15:00-16:00')
  await tap('确定')
  await tap('不使用优惠券')
  await tap('家政保洁满减券')
  await waitFor(() => expect(document.querySelector('.appointment-time')).toBeNull())
  await press(/^去支付/)
  await awaitPage(cashier)
  const [order] = serviceOrdersOf(world)
  // The app can't recognize the order by its coupon any more, because the record no longer names
  // it.
  rewrite(`/userOrder/${order.id}`, ({ userCouponId: _, ...data }) => data)
  await back()
  await press(/^去支付/)
  await awaitPage(cashier)
  // A second order would stand first in the list with another id, and a cancelled one wouldn't
  // have kept its '1'.
  expect([serviceOrdersOf(world)[0], order.appointmentStatus]).toEqual([order, '1'])
})

test('a prepaid card can be bought even if the server can\'t list card orders and an answer gets lost', async () => {
  const path = envConfig.CARD_ORDERS_PATH
  envConfig.CARD_ORDERS_PATH = ''
  // `envConfig` is shared with the other tests, so the path is put back even if this one fails.
  cleanups.push(() => (envConfig.CARD_ORDERS_PATH = path))
  await openApp('/pagesOrder/card/purchaseCard?couponId=6')
  loseAnswers('/addPackageOrder', 1)
  await press('去支付')
  // The button can be pressed again once the app has given up on the lost answer. Pressing it
  // sooner would test a double click instead.
  await waitFor(() => expect(page().getByRole('button', { name: '去支付' })).toHaveProperty('disabled', false))
  await press('去支付')
  await awaitPage(cashier)
  const unpaid = cardsOf(world)[0]
  // Now the record also lacks the quantity, so the app has to find the unpaid order without
  // comparing it.
  rewrite(`/servicePackageOrder/${unpaid.id}`, ({ buyQuantity: _, ...data }) => data)
  await back()
  await press('去支付')
  await awaitPage(cashier)
  // `toBe` asks for the very same record: a new order would have taken the first place.
  expect(cardsOf(world)[0]).toBe(unpaid)
})

test.each([
  [{ success: 'FAIL', failReason: '银行卡已冻结' }, '银行卡已冻结'], [{ status: true }, '支付成功'],
])('if the server answers %o to a query about a recharge, the user reads the right result', async (answer, text) => {
  // The whole answer is replaced, so the result has to be read from `success` or `status` alone,
  // whether it is a text or a boolean.
  rewrite('/recharge/order/query', () => answer)
  await openApp('/pagesSub/mime/wallet/recharge')
  await type('请输入自定义充值金额', '50')
  await press('立即充值')
  await awaitPage(cashier)
  await confirmPayment('50.00')
  // The result is searched for in the whole document, so it doesn't matter whether a page or a
  // dialog shows it.
  await waitFor(() => expect(document.body.textContent).toContain(text))
})

test('payments by two users of the same phone don\'t count as a double payment', () => {
  const recharge = { thing: 'recharge:', amount: 100, way: 'app' } as const
  const tries = [['a', '1'], ['b', '2'], ['c', '1']].reduce((all, [id, user]) => addTry(all, { ...recharge, id, user }), [] as Try[])
  // The newest try comes first. When "a" is known to have succeeded, it leaves the list, and "c"
  // is marked as doubled because user 1 made both. "b" has the same thing and amount but belongs
  // to user 2, so it stays unmarked.
  expect(applyEvidence(tries, 'a', 'told').map(({ id, doubled }) => [id, doubled])).toEqual([['c', true], ['b', undefined]])
})
