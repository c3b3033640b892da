/*
 * Tests the fee pages through the running app, and some of their helpers directly, against a
 * sandbox server. The page tests open a path, tap on visible texts and check which page, text or
 * dialog comes up. To create a situation, they change the sandbox's world, or replace single
 * endpoints with handlers that read the test's local variables at each request. The app is opened
 * and the user signed in once, before the first test.
 */
import { waitFor } from '@testing-library/dom'
import { beforeAll, expect, test } from 'vitest'
import { shownLoading } from '@/platform/dialogs'
import { back, push, topPage } from '@/platform/pages'
import { wait } from '@/platform/timers'
import { store } from '@/store'
import { allBillsOf, beginOrder, feePaymentsOf, payOrder } from '~/sandbox/features/fees/propertyFees'
import { couponsOf } from '~/sandbox/ground/coupons'
import { endTrade, providerOf, tradesOf } from '~/sandbox/ground/payments'
import { FullAnswer, Refusal } from '~/sandbox/http'
import { dialogs, openApp, page, awaitPage, signIn, tap } from '~/test/app'
import { sandbox } from '~/test/sandbox'
import { createPfpPaymentOrder, getPfpPayInfo, type PropertyBill } from '../api/propertyFee'
import { formatMonths } from '../feeTexts'
import { categoriesOf } from './FeeBill/feeLines'
import { checkConsecutiveBills } from './FeeBills/billChoice'
import { normalizeFeeCoupon, sortFeeCoupons } from './FeeCoupons/feeCoupons'

beforeAll(async () => {
  await openApp()
  await signIn()
})

test('if a community has no bills for the user, the page names it, and a button leads to the user\'s own community', async () => {
  // The house is read before the community changes, because the button must lead back to the
  // community of this house.
  const { currentHouse } = store
  store.SET_currentCommunity(sandbox.world.communities[2])
  await openApp('/pagesSub/pfp/index')
  await page().findByText('当前小区：听澜雅苑')
  expect(page().queryByText('查看翠湖新邨')).toBeNull() // the user's former community
  await tap(`查看${currentHouse.communityName}`)
  await page().findByText(currentHouse.doorNumber!)
})

test('the payment page names the user\'s house, even if they have selected another community', async () => {
  // The test needs a user who also has a house outside the selected community.
  const other = store.houseList.find(({ communityId }) => communityId !== store.communityId)!
  await openApp(`/pagesSub/pfp/pay?houseId=${other.houseId}`)
  await page().findByText(`${other.communityName}${other.doorNumber}`)
})

test('what a house has prepaid is taken off only once', async () => {
  const [first, second] = allBillsOf(sandbox.world).get('91')!.filter(({ payStatus }) => payStatus === 0)
  const choose = ({ id }: { id: string }) => ({ houseId: '91', billIds: [id] })
  // Asking for the price doesn't use up the 30 that are prepaid; the paid order below does.
  expect(await getPfpPayInfo(choose(first))).toMatchObject({ prepayDeductAmount: 30 })
  await createPfpPaymentOrder({ ...choose(first), payMethod: 'wechat', useBalance: false })
  // A map keeps the order of insertion, so the last key is the trade just created. `true` ends it
  // as paid.
  endTrade(sandbox.world, [...tradesOf(sandbox.world).keys()].at(-1)!, true)
  expect(await getPfpPayInfo(choose(second))).toMatchObject({ prepayDeductAmount: 0 })
})

test('unpaid bills are found even if there are many paid ones before them', async () => {
  const bills = allBillsOf(sandbox.world).get('91')!
  // The copies are made before `unshift` runs, so all 60 come from the bill that was first. They
  // stand in front, so the app has to look past them to find an unpaid bill.
  bills.unshift(...Array.from({ length: 60 }, (_, index) => ({ ...bills[0], id: `paid${index}`, payStatus: 1 })))
  await openApp('/pagesSub/pfp/pay?houseId=91')
  await page().findByText('缴费周期')
})

// The ids 1 to 3 stand for November 2024 to January 2025. "2,3" leaves out the earliest bill,
// "1,3" has a gap, and "1,2" is allowed, so there is no message.
test.each([
  ['', '请选择待缴账单'],
  ['2,3', '你还有2024年11月的账单未支付，需从最早账单开始支付'],
  ['1,3', '请选择连续月份进行缴费'],
  ['1,2', undefined],
])('if the user has chosen the bills "%s" of three, the message is: %s', (ids, text) => {
  const bills = ['2024-11', '2024-12', '2025-01']
    .map((billMonth, index): PropertyBill => ({ id: String(index + 1), billMonth, payStatus: '0' }))
  // Splitting an empty string gives one empty string; the filter removes it, so that the set is
  // really empty.
  expect(checkConsecutiveBills(bills, new Set(ids.split(',').filter(Boolean)))).toBe(text)
})

test('fee lines are grouped by category, in the order in which the categories come', () => {
  const line = (name: string, categoryId: string) => ({ name, categoryId, amount: '3.5' })
  // A and C share category 1, with B of category 2 between them, so a grouping that only joins
  // neighbours would fail.
  const [one, two] = categoriesOf({ id: '1', billMonth: '', payStatus: '0', detailList: [line('A', '1'), line('B', '2'), line('C', '1')] })
  expect([one, two].map(({ items }) => items.map(({ sourceItemName }) => sourceItemName).join(''))).toEqual(['AC', 'B'])
  expect(one.items[0]).toMatchObject({ detailId: '1', amount: 3.5, discountAmount: 0 })
})

test('the coupon with the highest discount is proposed, even if it expires today', () => {
  // The Swedish locale writes dates as YYYY-MM-DD. Unlike `toISOString`, this gives the local day,
  // which can differ from the day in UTC.
  const today = new Date().toLocaleDateString('sv')
  // The entries differ in their field names on purpose. The first one has no type field that
  // `typeOf` reads, so its rate makes it a discount.
  const coupons = [
    { id: 1, discountRate: 8, type: '2', expireTime: today }, { couponId: 2, faceValue: '50' }, { id: 3, faceValue: 999, matched: false },
    { id: 4, faceValue: 600, expireTime: '2020-01-01' },
  ].map(entry => normalizeFeeCoupon(entry, 570))
  const { usable, unusable, selectedId } = sortFeeCoupons(coupons, '')
  // Coupon 1 deducts 570 * (1 - 8 / 10) = 114, and coupon 2 its face value of 50. The numeric ids
  // have become strings.
  expect(usable.map(({ id, estimatedDiscountAmount }) => [id, estimatedDiscountAmount])).toEqual([['1', 114], ['2', 50]])
  expect(selectedId).toBe('1')
  // Coupon 4 would deduct the most, 600 cut to 570, but it has expired, so it must not be
  // proposed.
  expect(unusable.map(({ unavailableReason }) => unavailableReason)).toEqual(['该优惠券不适用当前账单', '优惠券已过期'])
})

test('a user can\'t pay before the price has loaded, and is told before paying if the coupon can\'t be used any more', async () => {
  // The handler below reads both switches at each request, so the test can change how the server
  // behaves while the page stays open.
  let down = true
  let hasNoTotal = false
  sandbox.post('/app/pfpPaymentRecord/order/payInfo', ({ body }) => {
    if (down) throw new Error('down')
    // Only requests with the used coupon fail. Without a coupon the price still loads, which lets
    // the page fall back to 300.
    const isGone = body.couponId && couponsOf(sandbox.world).find(({ id }) => id === body.couponId)?.used
    if (isGone) throw new Error('gone')
    if (hasNoTotal) return { originalAmount: 300 }
    return { originalAmount: 300, couponDeductAmount: body.couponId ? 20 : 0, totalAmount: body.couponId ? 280 : 300 }
  })
  await openApp('/pagesSub/pfp/pay?houseId=91')
  await waitFor(() => dialogs().getByText('系统异常'))
  const retryButton = await waitFor(() => page().getByText('重新获取金额'))
  expect(page().queryByText('立即缴费')).toBeNull()

  down = false
  // The answer now has an original amount of 300 but no deductions and no total, so it must count
  // as a failure and not as a price of 0.
  hasNoTotal = true
  retryButton.click()
  await dialogs().findByText('金额加载失败，请重新获取')
  hasNoTotal = false
  await tap('重新获取金额')
  await tap('不使用优惠券')
  await waitFor(() => page().getByText('已选中，可抵扣¥20.00'))
  await tap('确认使用')
  await waitFor(() => page().getAllByText('¥280.00'))
  // The coupon is used up after the page has shown 280, so the app learns of it only when it asks
  // for the price again.
  couponsOf(sandbox.world).find(({ id }) => id === '551')!.used = true
  await tap('立即缴费')
  await waitFor(() => dialogs().getByText('该优惠券已不能使用，金额有变化，请核对后再支付'))
  // The first tap must neither leave the page nor create a trade. Only the second tap, after the
  // user has seen the change, leads to the cashier.
  expect([topPage()!.path, tradesOf(sandbox.world).size]).toEqual(['pagesSub/pfp/pay', 0])
  await tap('立即缴费')
  await waitFor(() => expect(topPage()!.path).toBe('pagesSub/pay/paymentAllinpayCashier'))
})

test('a user who leaves while the price is loading again isn\'t led to the cashier', async () => {
  // Holds the function that resolves the pending request, so that the test decides when the server
  // answers.
  let answer: ((info: object) => void) | undefined
  const info = { originalAmount: 300, totalAmount: 300 }
  sandbox.post('/app/pfpPaymentRecord/order/payInfo', () => info)
  await openApp('/pagesSub/pfp/index')
  await push('/pagesSub/pfp/pay', { houseId: 91 })
  await waitFor(() => page().getAllByText('¥300.00'))
  // The handler is replaced only after the price has shown, so just the request caused by the tap
  // stays open.
  sandbox.post('/app/pfpPaymentRecord/order/payInfo', () => new Promise(resolve => (answer = resolve)))
  await tap('立即缴费')
  // Without this wait, the test could leave the page before the request has started.
  await waitFor(() => expect(answer).toBeTruthy())
  await dialogs().findByText('金额计算中...')
  await back()
  // The loading message must go away on leaving, although the request is still open.
  await waitFor(() => expect(shownLoading.value).toBeUndefined())
  answer!(info)
  // A check that something doesn't happen would pass at once, so the app first gets time to open
  // the cashier by mistake.
  await wait(300)
  expect(topPage()!.path).toBe('pagesSub/pfp/index')
})

test('a user sees a new price before paying it, even after tapping again at once; bills paid by others aren\'t paid again', async () => {
  const due = [1, 2].map(month => ({ id: `due${month}`, billMonth: `2026-0${month}`, payStatus: 0, payableAmount: 150 }))
  // The price of one bill: two bills cost 300 at first and 320 after the rise to 160.
  let each = 150
  sandbox.get('/app/pfpHouseBill/list', () => new FullAnswer({ rows: [...due], total: due.length }))
  sandbox.post('/app/pfpPaymentRecord/order/payInfo', async ({ body }) => {
    const totalAmount = each * body.billIds.length
    // The higher price arrives late, so the old one may still be on the page when the user taps
    // again.
    if (each > 150) await wait(300)
    return { originalAmount: totalAmount, totalAmount }
  })
  await openApp('/pagesSub/pfp/pay?houseId=91')
  await waitFor(() => page().getAllByText('¥300.00'))
  await tap('立即缴费')
  await awaitPage('pagesSub/pay/paymentAllinpayCashier')
  each = 160
  await back()
  await tap('立即缴费')
  await dialogs().findByText('应付金额已由 ¥300.00 变为 ¥320.00，是否继续支付？')
  await tap('再想想', dialogs)

  // The list handler copies `due` at each request, so the bill disappears for the app as if
  // someone else had paid it. One bill of 160 remains.
  due.shift()
  await tap('立即缴费')
  await dialogs().findByText('账单有变化，请核对后再支付')
  await waitFor(() => page().getAllByText('¥160.00'))
  expect(topPage()!.path).toBe('pagesSub/pfp/pay')
})

test('an order that costs nothing is sent only once, even if its answer gets lost; bills that others have paid disappear', async () => {
  const { world, post, get } = sandbox
  // There is no total, but the prepaid 300 cover the original amount, so the page shows ¥0.00
  // instead of an error.
  post('/app/pfpPaymentRecord/order/payInfo', () => ({ originalAmount: 300, prepayDeductAmount: 300 }))
  let orders = 0
  post('/app/pfpPaymentRecord/order', ({ body }) => {
    orders++
    // The order takes effect before the answer with status 504, so sending it again would be a
    // second order.
    feePaymentsOf(world).unshift({ houseId: '91', id: body.billIds[0], tradeNo: 'W1' })
    return new FullAnswer({ toJSON: () => ({ status: 504 }) })
  })
  // Only the trade W1 gets status "3", with which the app goes on to the history page.
  get('/app/pfpPaymentRecord/status', ({ query }) => ({ payStatus: query.outTradeNo === 'W1' ? '3' : '1', outTradeNo: query.outTradeNo }))
  await openApp('/pagesSub/pfp/pay?houseId=91')
  await waitFor(() => page().getAllByText('¥0.00'))
  await tap('立即缴费')
  await waitFor(() => expect(topPage()).toMatchObject({ path: 'pagesSub/pfp/history', query: { tradeNo: 'W1' } }))
  expect(orders).toBe(1)

  await openApp('/pagesSub/pfp/pay?houseId=91')
  await waitFor(() => page().getAllByText('¥0.00'))
  // From here on the server refuses to give a price, and the list is empty, so the page has to
  // drop the bills it still shows.
  post('/app/pfpPaymentRecord/order/payInfo', () => {
    throw new Refusal('账单已缴清，请刷新后重试')
  })
  get('/app/pfpHouseBill/list', () => new FullAnswer({ rows: [], total: 0 }))
  await tap('立即缴费')
  await page().findByText('暂无可结算账单')
})

test('while a payment for some bills is being processed, another resident can\'t pay the same bills', async () => {
  const { world } = sandbox
  const bills = allBillsOf(world).get('91')!.filter(({ payStatus }) => !payStatus)
  // The delay leaves a gap in which the trade has ended but the bills don't count as paid yet. The
  // second order must be refused within this gap.
  providerOf(world).reportDelay = 200
  payOrder(world, beginOrder(world, '1', bills, 80), bills, { channelCode: 'WECHAT' }, '')
  endTrade(world, [...tradesOf(world).keys()].at(-1)!, true)
  expect(() => beginOrder(world, '8', bills, 80)).toThrow('账单正在支付中')
  // Once the provider's report has arrived, all the bills have a status other than 0.
  await waitFor(() => expect(bills.every(({ payStatus }) => payStatus)).toBe(true))
  providerOf(world).reportDelay = 0
})

test('if the coupons don\'t load, the user can only go on without a coupon', async () => {
  sandbox.post('/app/pfpPaymentRecord/order/payInfo/coupon', () => {
    throw new Error('down')
  })
  // A coupon is selected already, but its list fails to load, so confirming stays disabled until
  // the user decides against a coupon.
  await openApp('/pagesSub/pfp/coupon?houseId=91&selectedCouponId=551')
  await waitFor(() => page().getByText('优惠券加载失败'))
  const confirm = () => page().getByRole('button', { name: '确认使用' })
  expect(confirm()).toHaveProperty('disabled', true)
  await tap('不使用优惠券')
  await waitFor(() => expect(confirm()).toHaveProperty('disabled', false))
})

// Months in a row become a range, even across New Year, and a single month stands alone. The
// second case shows that order and duplicates in the input don't matter.
test.each([
  [['2025-12', '2026-11', '2026-12'], '2025年12月、2026年11月-2026年12月'],
  [['2026-01', '2025-12', '2025-12'], '2025年12月-2026年1月'],
])('unpaid bills of the months %j are shown as "%s"', (months, text) => expect(formatMonths(months)).toBe(text))
