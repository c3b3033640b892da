/*
 * Checks the rules for refunds and search queries directly, then the page for managing orders
 * through the whole app. The page tests change the sandbox's orders while a page is open, which
 * plays the part of a colleague, and replace endpoints to lose, delay or refuse answers. One staff
 * member is signed in for all tests. The sandbox world is shared too, so the tests pick their
 * orders by status and price.
 */
import { fireEvent, waitFor, within } from '@testing-library/dom'
import dayjs from 'dayjs'
import { beforeAll, expect, test, vi } from 'vitest'
import { wait } from '@/platform/timers'
import { chargeOrdersOf } from '~/sandbox/features/servicePoint/chargeOrders'
import { chargeRefundsOf } from '~/sandbox/features/servicePoint/chargeRefunds'
import { FullAnswer, Refusal } from '~/sandbox/http'
import { dialogs, collectToasts, openApp, page, setTimeOfDay, signIn, tap, type } from '~/test/app'
import { sandbox } from '~/test/sandbox'
import { toQuery, noFilter } from './ChargeOrders/filter'
import { canRefund, refundableOf } from './ChargeOrders/refunds'

beforeAll(async () => {
  await openApp()
  await signIn('13800000007')
})

// Without `finallyRealMoney`, the rest is 100 - 40 = 60. A given 0 counts as an amount and must
// not fall back to `realMoney`. In the last case 50 yuan are left, but the status '5' alone rules
// out a refund.
test.each([
  [{ payStatus: '4', realMoney: 100, refundMoney: 40 }, 60, true],
  [{ payStatus: '3', realMoney: 100, finallyRealMoney: 0 }, 0, false],
  [{ payStatus: '5', realMoney: 100, finallyRealMoney: '50.00' }, 50, false],
])('the order %o has %d yuan left to refund, and a refund is possible now: %s', (order, amount, isPossible) => {
  const fullOrder = { id: '1', orderCode: 'XC1', ...order }
  expect([refundableOf(fullOrder), canRefund(fullOrder)]).toEqual([amount, isPossible])
})

test('a search text of 11 digits counts as a phone number, any other text as an order number', () => {
  expect(toQuery('13800000001', noFilter())).toEqual({ phonenumber: '13800000001' })
  // `timeQuick` must be emptied here, because `daysOf` ignores `beginTime` while it is 'all'. The
  // empty `endTime` adds no field to the query.
  expect(toQuery('1380000000', { ...noFilter(), timeQuick: '', beginTime: '2026-03-04', payStatus: '3' }))
    .toEqual({ orderCode: '1380000000', 'payStatus': '3', 'params[beginTime]': '2026-03-04 00:00:00' })
})

test('if the page stays open overnight, the filter "今天" shows the orders and totals of the new day', async () => {
  const [today, tomorrow] = [0, 1].map(days => dayjs().add(days, 'day').format('YYYY-MM-DD'))
  const [old, next] = chargeOrdersOf(sandbox.world)
  // Only these two orders stay in the list, with the later one first.
  chargeOrdersOf(sandbox.world).splice(0, Infinity, next, old)
  Object.assign(old, { createTime: `${today}T12:00:00`, orderMoney: 26 })
  Object.assign(next, { createTime: `${tomorrow}T00:10:00`, orderMoney: 38 })
  setTimeOfDay('23:50')
  await openApp('/pagesOrder/chargeOrder/orderManage')
  await page().findByText(next.orderCode)
  await tap('筛选')
  await tap('今天')
  await tap('确认筛选')
  // The order of 00:10 tomorrow was listed without a filter, so its absence shows that the filter
  // works before midnight.
  await waitFor(() => expect(page().queryByText(next.orderCode)).toBeNull())
  await page().findByText(old.orderCode)
  // Nothing is tapped after this jump, so the page itself must notice the new day and load again.
  vi.setSystemTime(dayjs(`${tomorrow} 07:00`).valueOf())
  await page().findByText(next.orderCode)
  expect(page().queryByText(old.orderCode)).toBeNull()
  await waitFor(() => expect(document.querySelector('.page.top li p')!.textContent).toBe('应收金额¥38.00'))
  await tap('筛选')
  // For 'today', `daysOf` goes back 1 - 1 = 0 days, so the first and the last day are both the new
  // date.
  expect(page().getAllByText(tomorrow)).toHaveLength(2)
})

test.each([
  ['isn\'t sent again while it is being processed', '1', 1], ['is sent again if it has failed', '3', 2],
])('a refund whose answer got lost %s', async (_, refundStatus, times) => {
  const { world, get, post } = sandbox
  // The body of this answer is `null`, which the app treats like no answer.
  const lostAnswer = new FullAnswer({ toJSON: () => null })
  const refunds = chargeRefundsOf(world)
  const order = chargeOrdersOf(world).find(({ payStatus }) => payStatus === '3')!
  let sent = 0
  let isDown = false
  post('/app/biz/chargeOrder/refund', ({ body }) => {
    // The first request stores the refund and then loses its answer. Later requests are only
    // counted.
    if (sent++) return
    isDown = true
    const { refundAmount, refundReason } = body
    refunds.unshift({ orderId: order.id, refundNo: `TK${refundStatus}`, refundStatus, refundAmount, refundReason })
    return lostAnswer
  })
  // The list of refunds fails as well until `isDown` is reset, so the app can't find out at first
  // what became of the refund.
  get('/app/biz/chargeOrder/refundList', ({ query }) =>
    isDown ? lostAnswer : new FullAnswer({ rows: refunds.filter(({ orderId }) => orderId === query.orderId) }))

  await openApp('/pagesOrder/chargeOrder/orderManage')
  const card = await waitFor(() => page().getByText(order.orderCode).closest<HTMLElement>('.me-card')!)
  fireEvent.click(within(card).getByText('退款'))
  await tap('50%')
  await type('请输入退款原因', '菜品已售完')
  await tap('确认退款')
  await dialogs().findByText(/^暂未查到退款结果/)

  isDown = false
  // The amount and the reason are unchanged, so the stored refund is recognised as the one sent
  // before. With status '1' it counts as done and `sent` stays 1, but a failed one with status '3'
  // is ended, so a second request follows.
  await tap('确认退款')
  await dialogs().findByText('退款申请已提交')
  expect(sent).toBe(times)
})

test('the totals show, whichever names the server uses for them', async () => {
  // The empty `couponMoney` must give way to `totalCouponMoney`, and the missing refund total
  // shows as 0.00.
  sandbox.get('/app/biz/chargeOrder/summary', () => ({ orderMoney: 320, couponMoney: '', totalCouponMoney: '20.5', realMoneySum: 299.5 }))
  await openApp('/pagesOrder/chargeOrder/orderManage')
  const totals = ['应收金额¥320.00', '优惠金额¥20.50', '实缴金额¥299.50', '退款金额¥0.00']
  await waitFor(() => expect([...document.querySelectorAll('.page.top li p')].map(({ textContent }) => textContent)).toEqual(totals))
})

/**
 * Returns the sandbox's own record, so a test can change the order while the refund form is open.
 * `paid` must match a paid order, and each test uses another price, so that it doesn't meet an
 * order that an earlier one has changed.
 */
async function openRefund(paid: number) {
  const order = chargeOrdersOf(sandbox.world).find(({ payStatus, realMoney }) => payStatus === '3' && realMoney === paid)!
  await openApp('/pagesOrder/chargeOrder/orderManage')
  const card = await waitFor(() => page().getByText(order.orderCode).closest<HTMLElement>('.me-card')!)
  fireEvent.click(within(card).getByText('退款'))
  return order
}

test('if a colleague refunds half of an order meanwhile, the user must look at the order again before they refund more', async () => {
  const sent: number[] = []
  sandbox.post('/app/biz/chargeOrder/refund', ({ body }) => void sent.push(Number(body.refundAmount)))
  const order = await openRefund(58)
  await tap('25%')
  await type('请输入退款原因', '菜品已售完')
  // This happens after the form has opened, so only the reload before sending can reveal it.
  Object.assign(order, { payStatus: '4', refundMoney: 29 })
  await tap('确认退款')
  await dialogs().findByText('该订单有新的退款，可退金额有变化，请核对后再提交')
  expect(sent).toEqual([])
  await page().findByText('¥29.00', { selector: '.changed *' })
  await wait(1000) // The user needs this time to read the change.
  await tap('确认退款')
  // 25% of the original 58 yuan is 14.5. The form keeps this amount after the change, although 25%
  // of the remaining 29 would be 7.25.
  await waitFor(() => expect(sent).toEqual([14.5]))
})

test('an order that a colleague is already refunding isn\'t refunded again, even after a second tap', async () => {
  let sent = 0
  sandbox.post('/app/biz/chargeOrder/refund', () => void sent++)
  const order = await openRefund(38)
  await type('请输入退款原因', '菜品已售完')
  // `canRefund` rejects this status, so the message differs from the one for a partial refund.
  order.payStatus = '5'
  await tap('确认退款')
  await dialogs().findByText('该订单正在退款或已退完，不能再退')
  // After this pause the second tap is no longer too early, so it is the amount that stops the
  // refund.
  await wait(1000)
  await tap('确认退款')
  await dialogs().findByText('请输入有效的退款金额')
  expect(sent).toBe(0)
})

test('the user reads that the refund was sent, even if the list of orders can\'t be loaded after it', async () => {
  const toasts = collectToasts()
  // The list starts to fail only when the refund arrives, because the page and the check before
  // the refund still need it.
  sandbox.post('/app/biz/chargeOrder/refund', () => sandbox.get('/app/biz/chargeOrder/list', () => {
    throw new Refusal('系统繁忙')
  }))
  await openRefund(16.5)
  await tap('25%')
  await type('请输入退款原因', '菜品已售完')
  await tap('确认退款')
  await waitFor(() => expect(document.querySelector('.page.top .page-error-notice')).not.toBeNull())
  expect(toasts.at(-1)).toBe('退款申请已提交')
})

test('while a search is loading, the user can\'t refund the orders of the previous search', async () => {
  await openApp('/pagesOrder/chargeOrder/orderManage')
  await waitFor(() => page().getAllByText('退款'))
  // These promises never settle, so the page stays in its loading state for the rest of the test.
  sandbox.get('/app/biz/chargeOrder/list', () => new Promise(() => {}))
  sandbox.get('/app/biz/chargeOrder/summary', () => new Promise(() => {}))
  await type('搜索订单编号/手机号', '13800000002')
  await tap('搜索')
  await waitFor(() => expect(page().queryByText('退款')).toBeNull())
  // The four totals are blanked too, since the old ones would belong to the previous search.
  expect(page().getAllByText('--')).toHaveLength(4)
})
