/*
 * Drives the car wash pages against a sandbox server and checks both the page on top and the
 * records left in the sandbox's world. The first tests call pure helpers directly; the later ones
 * open a page by its address, tap through it and wait for a path or a changed record. They work on
 * the same world object, so many of them first set the machines, orders or timings that they need
 * and add coupons of their own. Answers are delayed, lost or rewritten to bring about the moments
 * in which something could be ordered twice or a coupon forgotten.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import dayjs from 'dayjs'
import { beforeAll, expect, onTestFinished, test } from 'vitest'
import { calculateDiscount } from '@/components/payment/couponValue'
import { back, pageStack, push, topPage } from '@/platform/pages'
import { getStorage } from '@/platform/storage'
import { wait } from '@/platform/timers'
import { beginPayment, recordEvidence } from '@/services/payment/ledger'
import { userKey } from '@/store/userKey'
import { machinesOf } from '~/sandbox/features/washCar/washCarMachines'
import { washCarOrdersOf, washTimesOf } from '~/sandbox/features/washCar/washCarOrders'
import { washPackagesOf } from '~/sandbox/features/washCar/washCarPackages'
import { couponsOf } from '~/sandbox/ground/coupons'
import { messagesOf } from '~/sandbox/ground/messages'
import { pageOf, Refusal } from '~/sandbox/http'
import { awaitPage, confirmPayment, dialogs, enterPayPassword, openApp, page, signIn, tap } from '~/test/app'
import { delayAnswers, loseAnswers, restoreGuarantees, rewriteAnswers, sandbox } from '~/test/sandbox'
import { readMachineCode, washPrice } from '../machines'
import { findRunning } from '../washes'
import { readWash, createUsedCoupon } from '../washPayment'

const { world } = sandbox
beforeAll(() => signIn())

// The type and the parameter's name match in any letter case, and the value is decoded and
// trimmed, so ` A%201 ` becomes `A 1`. A readable code of another type has its own message;
// parameters that aren't a string, plain text and a JSON `null` all count as invalid content.
test.each([
  ['{"type":"WASHCAR","params":"x=1&MachineNo= A%201 "}', { machineno: 'A 1' }],
  ['{"type":"visitor","params":"machineno=1"}', { problem: '非洗车设备二维码' }],
  ['{"type":"washCar"}', { problem: '二维码内容无效' }],
  ['{"type":"washCar","params":{"machineno":1}}', { problem: '二维码内容无效' }],
  ['machineno=1', { problem: '二维码内容无效' }],
  ['null', { problem: '二维码内容无效' }],
])('the QR code %s gives the machine\'s number, or says what is wrong', (text, code) => expect(readMachineCode(text)).toEqual(code))

// A combined price of 0 is a real price, while null falls back to the price alone. Without a unit
// price both results are undefined rather than 0, and a machine of type '1' ignores its combined
// price.
test.each([
  [{ unitPrice: 8, comboWashAmount: 15 }, 8, 15],
  [{ unitPrice: '8', comboWashAmount: null }, 8, 8],
  [{ unitPrice: 8, comboWashAmount: 0 }, 8, 0],
  [{ unitPrice: null }, undefined, undefined],
  [{ unitPrice: 8, comboWashAmount: 15, type: '1' }, 8, 8],
])('a wash by a machine with %o costs %s, and %s together with the indoor station', (machine, alone, combined) => {
  expect([washPrice(machine, '0'), washPrice(machine, '1')]).toEqual([alone, combined])
})

// The rate is the part of ten that is still paid: 8 takes 20% off 15, which is 3, and 10 takes off
// nothing. The result is rounded to cents, as 15% of 0.99 is 0.1485 and gives 0.15. A face value
// of 20 is cut to the price of 15, and a price of 8 is below the minimum of 10, so nothing comes
// off.
test.each([
  [{ faceValue: 20 }, 15, 15], [{ discountRate: 8 }, 15, 3], [{ discountRate: 8.5 }, 0.99, 0.15], [{ discountRate: 1 }, 15, 13.5],
  [{ discountRate: 10 }, 15, 0],
  [{ faceValue: 5, minAmount: 10 }, 8, 0],
])('a coupon with %o reduces the price %s by %s', (coupon, amount, off) => {
  // The row is spread last, over a coupon whose own face value and minimum are cleared, so that
  // only the row's values decide the discount.
  expect(
    calculateDiscount({ ...couponsOf(world)[0], faceValue: undefined, minAmount: 0, ...coupon }, amount).discountAmount,
  ).toBe(off)
})

test('a failed wash counts as paid only if it has a payment time', () => {
  // The failed status '4' appears with and without a payment time, which is the only difference
  // between paid and closed here. The unpaid '0' stays open, as it can still be paid.
  const states = [
    { payStatus: '4', payTime: '2026-01-01 08:00:00' }, { payStatus: '4' }, { payStatus: '0' },
  ].map(order => readWash(order).status)
  expect(states).toEqual(['paid', 'closed', 'open'])
})

test('a wash that was ordered long ago counts as running if it was paid just now', () => {
  const ago = (minutes: number) => dayjs().subtract(minutes, 'minute').format('YYYY-MM-DD HH:mm:ss')
  // Created 40 minutes ago, this order is too old for both run times below. The second one is just
  // as old, but its payment time comes first when the age is measured.
  const paidLongAgo = { orderNo: 'left', machineno: '1', payStatus: '1', createTime: ago(40) }
  const paidNow = { ...paidLongAgo, orderNo: 'paid now', payTime: ago(1) }
  // A run time of 5 allows 5 + 5 = 10 minutes, and 0 stands for the longest wash, 20 + 5 = 25
  // minutes. The order paid a minute ago passes both limits, although it comes second in the list.
  for (const runTime of [5, 0]) expect(findRunning([paidLongAgo, paidNow], { machineno: '1', runTime })).toBe(paidNow)
  // An order without any time must not match, because its age would be measured from the present
  // moment and it would look new.
  expect(findRunning([{ ...paidLongAgo, createTime: undefined }], { machineno: '1', runTime: 5 })).toBeUndefined()
})

test('a coupon that covers the whole price is marked as used, even if the user leaves the page before the server answers', async () => {
  washTimesOf(world).start = 600000
  // The face value is far above the price, so nothing is left to pay and the button reads 启动
  // instead of offering the ways to pay.
  const coupon = {
    ...couponsOf(world).find(({ useScope }) => useScope === '6')!, id: 'whole', couponName: '全免券', faceValue: 99, minAmount: 0,
  }
  couponsOf(world).push(coupon)
  await openApp('/pagesSub/washCar/detail?machineno=200002')
  await tap('选择优惠券')
  await tap(/^全免券/)
  // Holds back the answer to the order, so that the page can be left while the server already has
  // the order and the app doesn't know it yet.
  const letThrough = delayAnswers('/serviceWashCarOrder/order/create')
  const { length } = washCarOrdersOf(world)
  fireEvent.click(await page().findByRole('button', { name: '启动' }))
  // The order has to exist on the server before the page is left, or the test would miss the gap
  // between the order and its answer.
  await waitFor(() => expect(washCarOrdersOf(world).length).toBe(length + 1))
  await openApp('/pagesSub/washCar/index')
  // Without the answer to its report, the app can't tell that the coupon has been written off, so
  // the stored entry may stay behind.
  loseAnswers('/app/coupon/statusInner', 1)
  letThrough()
  await waitFor(() => expect(coupon.used).toBe(true))
  await openApp('/pagesSub/washCar/detail?machineno=200001')
  // Opening a machine's page again has to clear the stored entry, either because the coupon is no
  // longer listed as unused or because a repeated report succeeds.
  await waitFor(() => expect(getStorage(userKey('spentWashCoupons'))).toEqual([]))
})

test.each([
  ['the coupon of a finished wash is marked as used', '3', true], ['the coupon of a failed wash can be used again', '4', false],
])('%s, even if the user paid in another app and didn\'t return from it', async (_case, payStatus, isSpent) => {
  const coupon = {
    ...couponsOf(world).find(({ useScope }) => useScope === '6')!, id: `left ${payStatus}`, couponName: '迟到券', faceValue: 3, minAmount: 0,
  }
  couponsOf(world).push(coupon)
  // The order is picked by its status and then given the coupon, so both rows take the same path
  // and differ only in how the wash ended.
  const order = washCarOrdersOf(world).find(order => order.payStatus === payStatus)!
  order.couponId = coupon.id
  const { id = '', orderNo: number, amount } = order
  const extra = { coupon: createUsedCoupon(coupon.id, id, number) }
  // Puts the payment into the ledger as one that was opened but never came back to the app. No
  // `onPaid` has run for it, so the coupon can only be found through the ledger or the order
  // itself.
  recordEvidence(beginPayment({ thing: 'wash-car:100003:', amount, way: 'app', number, extra }), 'opening', { number })
  // Looks from a machine other than the one paid for, and compares the coupon list with the
  // server's record at once: the coupon must be gone and used, or offered and unused.
  async function checkCouponAtOtherMachine() {
    await openApp('/pagesSub/washCar/detail?machineno=200001')
    await tap('选择优惠券')
    await waitFor(() => expect([Boolean(page().queryByText(/^迟到券/)), Boolean(coupon.used)]).toEqual([!isSpent, isSpent]))
  }
  // Checked before and after the order is opened: first the machine's page has to settle the
  // coupon by itself, then opening the ended wash must not change the outcome.
  await checkCouponAtOtherMachine()
  await openApp(`/pagesSub/washCar/orderDetail?orderNo=${number}`)
  await waitFor(() => expect(topPage()!.path).toBe('pagesSub/washCar/finished'))
  await checkCouponAtOtherMachine()
})

test.each([['1', false], ['2', true]])('a failed wash leads to the wallet only if it was paid from there (`payType` %s: %s)', async (payType, isFromWallet) => {
  const order = washCarOrdersOf(world).find(({ payStatus }) => payStatus === '4')!
  order.payType = payType
  await openApp(`/pagesSub/washCar/orderDetail?orderNo=${order.orderNo}`)
  // Waiting for this text makes sure that the order has loaded; otherwise the missing wallet link
  // could just mean that the page is still empty.
  await page().findByText('本次洗车未完成，如款项未退回，请联系客服')
  expect(Boolean(page().queryByText('查看钱包'))).toBe(isFromWallet)
})

test('an unpaid wash can be paid later, and a free wash is ordered only once, even if the server\'s answer gets lost', async () => {
  washTimesOf(world).start = 600000
  // With no ids in the list, `findOrder` can't match an unpaid wash, so going back and paying
  // again has to work by making another order.
  onTestFinished(rewriteAnswers('/serviceWashCarOrder/list', order => ({ ...order, id: undefined })))
  await openApp('/pagesSub/washCar/detail?machineno=200001')
  // The button's text depends on whether there is anything to pay, and this test uses it for both
  // a priced and a free wash.
  const pay = async () => fireEvent.click(await page().findByRole('button', { name: /选择支付方式|启动/ }))
  await pay()
  await waitFor(() => expect(topPage()!.path).toBe('pagesSub/pay/paymentAllinpayCashier'))
  await back()
  await pay()
  await tap('余额支付')
  await confirmPayment('10.00')
  await enterPayPassword()
  await waitFor(() => expect(topPage()!.path).toBe('pagesSub/washCar/starting'))

  washCarOrdersOf(world).unshift({
    ...washCarOrdersOf(world)[0], orderNo: 'left', machineno: '200002', amount: 0, payStatus: '2', paidAt: undefined,
    createTime: dayjs().subtract(40, 'minute').format('YYYY-MM-DD HH:mm:ss'),
  })
  // Counted after the older order was added, so the difference at the end is just what the free
  // wash creates.
  const before = washCarOrdersOf(world).length
  machinesOf(world).find(({ machineno }) => machineno === '200002')!.unitPrice = 0
  await openApp('/pagesSub/washCar/detail?machineno=200002')
  // The order is made but its answer is lost, so the page has to find it in the list instead of
  // sending it again. As the list tells no ids, only a wash that is underway can be recognised
  // there.
  loseAnswers('/serviceWashCarOrder/order/create', 1)
  await pay()
  await waitFor(() => expect(topPage()).toMatchObject({ path: 'pagesSub/washCar/starting', query: { machineno: '200002', amount: '0' } }))
  expect(washCarOrdersOf(world).length).toBe(before + 1)
})

test('a package is bought only once with a coupon for its whole price, even if the server\'s answer gets lost', async () => {
  // A face value above the price leaves nothing to pay, so the purchase leads to the user's
  // packages without the cashier in between.
  const coupon = {
    ...couponsOf(world).find(({ useScope }) => useScope === '6')!, id: '599', couponName: '套餐券', faceValue: 99, minAmount: 0,
  }
  couponsOf(world).push(coupon)
  const before = washPackagesOf(world).length
  await openApp('/pagesSub/washCar/packageOrderBuyDetail')
  await tap('自助工位 3 次卡')
  await tap('请选择优惠券')
  await tap(/^套餐券/)
  // Losing the first answer tests that the order already made is found again: exactly one package
  // more may exist at the end.
  loseAnswers('/serviceWashCarPackageOrder/order/create', 1)
  await tap('立即购买')
  await waitFor(() => expect(topPage()!.path).toBe('pagesSub/washCar/packageOrder'))
  expect(washPackagesOf(world)).toHaveLength(before + 1)
})

test('the user pays for the package on the page, not for an older unpaid order with the same name', async () => {
  // The older order has the name and the price of 24 of the package on sale, but other numbers of
  // washes. A match by name alone would pay for the wrong one.
  const indoor = { indoorTotalTimes: 1, indoorRemainTimes: 1, outdoorTotalTimes: 0, outdoorRemainTimes: 0 }
  washPackagesOf(world).unshift({
    ...washPackagesOf(world)[0], ...indoor, id: '899', orderNo: 'WP old', packageName: '自助工位 3 次卡', payStatus: '0', payAmount: 24,
  })
  await openApp('/pagesSub/washCar/packageOrderBuyDetail')
  await tap('自助工位 3 次卡')
  await tap('立即购买')
  await tap('余额支付')
  await confirmPayment('24.00')
  await enterPayPassword()
  await waitFor(() => expect(topPage()!.path).toBe('pagesSub/washCar/packageOrder'))
  // New orders come first, so the package bought here, with 3 indoor washes, must be paid while
  // the older one with 1 stays unpaid behind it.
  expect(
    washPackagesOf(world).map(({ payStatus, indoorTotalTimes }) => [payStatus, indoorTotalTimes]).slice(0, 2),
  ).toEqual([['1', 3], ['0', 1]])
})

test('a wash is taken from the package only once, even if the server\'s answer to its start gets lost', async () => {
  washTimesOf(world).start = 600000
  // Reports the machine as ready even after the first start, so that its status doesn't keep the
  // second visit from trying again.
  onTestFinished(rewriteAnswers('/queryWashCarDeviceByMachineno', machine => ({ ...machine, status: 'ready' })))
  const [bought] = washPackagesOf(world)
  const before = bought.outdoorRemainTimes!
  loseAnswers('/order/startByPackage', 1)
  // The first round loses the answer to the start and the second repeats the whole visit. Both
  // must reach the starting page, yet only one wash may be taken from the package.
  for (let taps = 0; taps < 2; taps++) {
    await openApp(`/pagesSub/washCar/packageStart?packageOrderId=${bought.id}&machineno=100003`)
    fireEvent.click(await page().findByRole('button', { name: '启动' }))
    await waitFor(() => expect(topPage()!.path).toBe('pagesSub/washCar/starting'))
  }
  expect(bought.outdoorRemainTimes).toBe(before - 1)
})

test('a failed wash is given back to the package, and the user gets a message about it even after leaving the page', async () => {
  Object.assign(washTimesOf(world), { start: 0, run: 200 })
  const [bought] = washPackagesOf(world)
  const before = bought.outdoorRemainTimes
  await openApp(`/pagesSub/washCar/packageStart?packageOrderId=${bought.id}&machineno=100003`)
  fireEvent.click(await page().findByRole('button', { name: '启动' }))
  await waitFor(() => expect(topPage()!.path).toBe('pagesSub/washCar/starting'))
  // The number is read before the page is left, as the order is opened by it later.
  const { orderNo } = topPage()!.query
  // Leaves the wash before it fails, so the message can't depend on the page that started it.
  await openApp('/pagesSub/washCar/index')
  await waitFor(() => expect(messagesOf(world)[0]).toMatchObject({ title: '洗车未完成', content: '设备中途停止，本次使用已退回套餐。' }))
  // The count equals the one before the start, so the wash that was taken for the start has been
  // returned.
  expect(bought.outdoorRemainTimes).toBe(before)
  await openApp(`/pagesSub/washCar/orderDetail?orderNo=${orderNo}`)
  await page().findByText(/如套餐次数未退回/)
  await tap('查看套餐')
  await waitFor(() => page().getByText(`外观剩余 ${before}/${bought.outdoorTotalTimes}`))
})

// The amounts already include the coupon's 3: the package costs 24, and 24 - 3 = 21. The last
// column gives the orders to count, and the one before it the page that a payment leads to.
test.each([
  ['a wash', 'detail?machineno=100003', ['选择套餐', '智能机器外观清洗'], '选择支付方式', '12.00', 'starting', () => washCarOrdersOf(world)],
  ['a package', 'packageOrderBuyDetail', ['自助工位 3 次卡'], '立即购买', '21.00', 'packageOrder', () => washPackagesOf(world)],
])('if the user chooses another coupon, %s is ordered again', async (kind, address, choices, button, amount, end, orders) => {
  washTimesOf(world).start = 600000
  // Both coupons take off the same amount, so the price can't tell the two orders apart and only
  // the coupon itself can.
  const [first, second] = ['甲', '乙'].map(name => ({
    ...couponsOf(world).find(({ useScope }) => useScope === '6')!, id: `${kind} ${name}`, couponName: `洗车券${name}`, faceValue: 3,
    minAmount: 0,
  }))
  couponsOf(world).push(first, second)
  await openApp(`/pagesSub/washCar/${address}`)
  for (const choice of choices) await tap(choice)
  const buy = async () => {
    fireEvent.click(await page().findByRole('button', { name: button }))
    await waitFor(() => expect(topPage()!.path).toBe('pagesSub/pay/paymentAllinpayCashier'))
  }
  await tap(/选择优惠券/)
  await tap(/^洗车券甲/)
  await buy()
  await back()
  await buy() // The user tries the same purchase again.
  await back()
  await tap('已选')
  await tap(/^洗车券乙/)
  // Counted after both tries with the first coupon, so the one order added below belongs to the
  // second coupon.
  const before = orders().length
  await buy()
  await tap('余额支付')
  await confirmPayment(amount)
  await enterPayPassword()
  await waitFor(() => expect(topPage()!.path).toBe(`pagesSub/washCar/${end}`))
  // The first coupon must stay unused although it was ordered with, because that order was never
  // paid.
  await waitFor(() => expect([first.used, second.used]).toEqual([undefined, true]))
  expect(orders().length).toBe(before + 1)
  await waitFor(() => expect(topPage()!.path).not.toContain('pay/'))
})

test.each([
  ['a wash', 'serviceWashCarOrder', 'detail?machineno=200001', [], '选择支付方式', () => washCarOrdersOf(world)],
  ['a package', 'serviceWashCarPackageOrder', 'packageOrderBuyDetail', ['自助工位 3 次卡'], '立即购买', () => washPackagesOf(world)],
])('%s is ordered again after the server has refused its payment twice', async (_kind, orderPath, address, choices, button, orders) => {
  // Puts the ids back into the listed rows. Without them, an unpaid order couldn't be paid again
  // and each try would make a new one, which would hide what is tested.
  onTestFinished(rewriteAnswers(`/${orderPath}/list`, row => ({ ...row, id: orders().find(({ orderNo }) => orderNo === row.orderNo)!.id })))
  // Marks the existing washes as finished, so that none of them is taken for the wash on this
  // machine.
  for (const order of washCarOrdersOf(world)) order.payStatus = '3'
  machinesOf(world).find(({ machineno }) => machineno === '200001')!.status = 'ready'
  const paidIds: unknown[] = []
  // Refuses every payment but notes which order it was for, so the ids show when the app gives an
  // order up.
  sandbox.post(`/app/${orderPath}/pay`, ({ body }) => {
    paidIds.push(body.orderId)
    throw new Refusal('订单已关闭')
  })
  await openApp(`/pagesSub/washCar/${address}`)
  for (const choice of choices) await tap(choice)
  for (let tries = 0; tries < 3; tries++) {
    fireEvent.click(await page().findByRole('button', { name: button }))
    await waitFor(() => expect(topPage()!.path).toBe('pagesSub/pay/paymentAllinpayCashier'))
    await tap('微信支付')
    await confirmPayment()
    await tap('重新支付')
    await back()
    await wait(1000) // In some test runs, the sandbox lists a new order a moment late.
  }
  // The second try pays the same order as the first. After its second refusal the order is given
  // up, so the third try must come with another id.
  expect([paidIds[0] === paidIds[1], paidIds[1] === paidIds[2]]).toEqual([true, false])
})

// The last column is the number of orders that the second form may add: none where the unpaid
// order fits again, and one for another machine.
test.each([
  ['the same wash', 'wash-car:200001:', ['detail?machineno=200001', 'detail?machineno=200001'], [], '选择支付方式', () => washCarOrdersOf(world), 0],
  ['a wash elsewhere', 'wash-car:200001:', ['detail?machineno=200001', 'detail?machineno=200002'], [], '选择支付方式', () => washCarOrdersOf(world), 1],
  [
    'the same package', 'wash-car-package:3:', ['packageOrderBuyDetail', 'packageOrderBuyDetail'], ['自助工位 3 次卡'], '立即购买',
    () => washPackagesOf(world), 0,
  ],
])('while a payment may succeed, the app asks before %s, but not in the form where the user tried it', async (
  _what, thing, forms, choices, button, orders, newOrders,
) => {
  restoreGuarantees('order', 'promptness')
  const findId = (orderNo: string) => washCarOrdersOf(world).find(order => order.orderNo === orderNo)!.id
  onTestFinished(rewriteAnswers('/serviceWashCarOrder/list', order => ({ ...order, id: findId(order.orderNo) })))
  for (const order of washCarOrdersOf(world)) order.payStatus = '3'
  // The same price on all machines means that the wash elsewhere differs only by its machine, and
  // it fits the 10 recorded for the payment below.
  for (const machine of machinesOf(world)) Object.assign(machine, { status: 'ready', unitPrice: 10 })
  const cashier = 'pagesSub/pay/paymentAllinpayCashier'
  async function open(form: string) {
    await openApp(`/pagesSub/washCar/${form}`)
    for (const choice of choices) await tap(choice)
    await tap(button)
  }
  await open(forms[0])
  await awaitPage(cashier)
  const [{ orderNo: number }] = orders()
  // The page below the cashier is the form, and its visit ties the payment to that form. This is
  // how a second try there differs from one in a form opened anew.
  const tried = beginPayment({ thing, amount: 10, way: 'app', number, visit: pageStack.at(-2)!.visit })
  recordEvidence(tried, 'opening')
  await back()
  // In the form of the first try the cashier must open directly, with no dialog to answer.
  await tap(button)
  await awaitPage(cashier)
  const { length } = orders()

  // Opening the form again makes a new visit, so now the app has to ask, even for the same wash.
  await open(forms[1])
  await tap('重新支付', dialogs)
  await awaitPage(cashier)
  expect(orders()).toHaveLength(length + newOrders)
  // Ends the payment in the ledger, as one that may still succeed could make the app ask in later
  // tests too.
  recordEvidence(tried, 'closed')
})

test('when the user comes back to their orders without paying, the list shows the new order', async () => {
  restoreGuarantees('order', 'promptness')
  for (const order of washCarOrdersOf(world)) order.payStatus = '3'
  await openApp('/pagesSub/washCar/order')
  // Waits for the old list first, so that the new order can only appear because the list was
  // loaded again.
  await page().findAllByText(/^WC/)
  // Pushed on top, the machine's page leaves the list alive below it, and going back by two pages
  // returns to that same list.
  await push('/pagesSub/washCar/detail?machineno=200001')
  await tap('选择支付方式')
  await waitFor(() => expect(topPage()!.path).toBe('pagesSub/pay/paymentAllinpayCashier'))
  await back(2)
  await page().findByText(washCarOrdersOf(world)[0].orderNo!)
})

test('the wash that the user has just paid opens, even if the server lists it after many old ones', async () => {
  // Empties the sandbox's orders and keeps the first as a pattern for those made below.
  const [order] = washCarOrdersOf(world).splice(0)
  machinesOf(world).find(({ machineno }) => machineno === '200001')!.status = 'ready'
  const time = dayjs().format('YYYY-MM-DD HH:mm:ss')
  // With 30 finished orders ahead of it, the paid one is the 31st: beyond a page of 20 orders, but
  // within the 100 that `listWashes` loads.
  const old = Array.from({ length: 30 }, (_, index) => ({ ...order, orderNo: `old ${index}`, payStatus: '3' }))
  const paidNow = { ...order, orderNo: 'paid now', machineno: '200001', payStatus: '1', createTime: time, payTime: time }
  sandbox.get('/app/serviceWashCarOrder/list', ({ query }) => pageOf([...old, paidNow], query))
  await openApp('/pagesSub/washCar/detail?machineno=200001')
  fireEvent.click(await page().findByRole('button', { name: '选择支付方式' }))
  // The button would normally lead to the cashier. Here the wash is already paid, so its starting
  // page has to open instead.
  await waitFor(() => expect(topPage()).toMatchObject({ path: 'pagesSub/washCar/starting', query: { orderNo: 'paid now' } }))
})
