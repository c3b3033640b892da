/*
 * Follows prepaid card orders through the running app, from purchase and payment to timeout,
 * refund and review, and checks the helpers for their texts. The tests share the sandbox's live
 * list of cards. Most of them work on `unused`, whose state and deadline they set themselves
 * before opening a page. The signed-in session from `beforeAll` is needed by all the page tests.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { awaitReturn } from '@/platform/network'
import { back, push } from '@/platform/pages'
import { wait } from '@/platform/timers'
import { cardsOf } from '~/sandbox/features/serviceOrders/cardOrders'
import { collectToasts, confirmPayment, dialogs, moveClock, openApp, page, awaitPage, signIn, tap, type } from '~/test/app'
import { loseAnswers, refusalPattern, renumber, sandbox } from '~/test/sandbox'
import '~/test/wechat'
import { daysOf, unitPriceOf } from './CardOrder/texts'

const cards = cardsOf(sandbox.world)
const unused = cards.find(({ id }) => id === '884')!
const cashier = 'pagesSub/pay/paymentAllinpayCashier'
const detail = 'pagesOrder/cardOrder/orderDetail'
/**
 * Joins the buttons' labels into one string, so that a single comparison covers both which buttons
 * there are and their order. Buttons without text are left out.
 */
const buttons = () => page().getAllByRole('button').map(({ textContent }) => textContent!.trim()).filter(Boolean).join(' ')

beforeAll(async () => {
  await openApp()
  await signIn()
})
// Runs before each test, so a test must read `unused.id` when it needs it instead of writing 884.
beforeEach(() => renumber(unused))

/**
 * Returns the payment button without pressing it, so the caller decides how often and when it is
 * clicked.
 */
const purchase = async () => {
  await openApp('/pagesOrder/card/detail?couponId=3')
  await tap('立即购买')
  await awaitPage('pagesOrder/card/purchaseCard')
  return page().findByRole('button', { name: '去支付' })
}
/**
 * Goes back from the cashier without paying, which leaves the order unpaid and the purchase page
 * open for another try.
 */
async function leaveCashier() {
  await awaitPage(cashier)
  await back()
  await page().findByText('去支付')
}

test('a second try pays the same order; another number of cards makes one new order, even if the server\'s answer gets lost', async () => {
  const before = cards.length
  const button = await purchase()
  // Two clicks with no wait between them act as a double tap. Together with the third click after
  // the return, they may make only one order.
  fireEvent.click(button)
  fireEvent.click(button)
  await leaveCashier()
  fireEvent.click(button)
  await leaveCashier()
  expect(cards.length - before).toBe(1)

  sandbox.post('/app/biz/benefit/servicePackageOrder/addPackageOrder', ({ user, body }) => {
    // Puts the new order at the front, so from here on `cards[0]` is the new order and `cards[1]`
    // the earlier one.
    cards.unshift({ ...cards[0], id: '999', userId: user.userId, buyQuantity: body.buyQuantity, orderMoney: 717, payStatus: '1' })
  })
  // The order is made but the app never hears of it. It has to find order 999 by itself instead of
  // creating a third one.
  loseAnswers('/addPackageOrder', 1)
  // A full-width ２ counts as 2, and an emptied field falls back to 1.
  for (const [typed, count] of [['２', 2], ['', 1]]) {
    fireEvent.input(document.querySelector('.page.top .van-stepper__input')!, { target: { value: typed } })
    await page().findByText(`总计（共 ${count} 件）`)
  }
  const plus = document.querySelector('.page.top .van-stepper__plus')!
  // Starting from 1, three clicks would give 4, but the total stops at 3.
  for (let clicks = 0; clicks < 3; clicks++) fireEvent.click(plus)
  await page().findByText('总计（共 3 件）')
  fireEvent.click(button)
  await awaitPage(cashier)
  // Two orders in all since the start, and the earlier one, for a different number of cards, is
  // now cancelled.
  expect([cards.length - before, cards[1].payStatus]).toEqual([2, '2'])
  await confirmPayment('717.00')
  await awaitPage('pagesSub/pay/paymentResult')
  expect([cards.length - before, cards[0].payStatus]).toEqual([2, '3'])
})

test.each([
  ['1', '待支付', '去支付 取消订单 再来一单'],
  ['2', '已取消', '再来一单'],
  ['3', '已完成', '预约服务 再来一单 申请退款'],
  ['4', '已退款', '再来一单'],
  ['5', '退款中', '再来一单'],
  ['6', '退款失败', '预约服务 再来一单 申请退款'],
])('an order in state %s is called "%s" and has these buttons: %s', async (payStatus, name, actions) => {
  // The deadline lies a minute ahead, so that the unpaid state doesn't run out while the page
  // opens.
  Object.assign(unused, { payStatus, payBefore: Date.now() + 60000, refundingSince: Date.now() })
  await openApp(`/${detail}?orderId=${unused.id}`)
  await page().findByRole('heading', { name })
  expect(buttons()).toBe(actions)
})

test('an order that wasn\'t paid in time is cancelled only when the user sees its page', async () => {
  // Puts a page underneath, to which the app can return once the order is cancelled.
  await openApp('/pages/car/order?moduleCode=1')
  Object.assign(unused, { payStatus: '1', payBefore: Date.now() + 50000 })
  await push(`/${detail}`, { orderId: unused.id })
  await page().findByText(/^00:00:\d\d$/)
  // Covers the order's page, so that its time runs out while the user can't see it.
  await push('/pagesSub/healthdiet/healthdiet')
  moveClock(50000)
  // The pattern matches any countdown with seconds left, such as 00:00:09 or 00:00:10, but not
  // 00:00:00. The wait ends when the hidden page has counted down, and the next line shows that
  // this alone cancels nothing.
  await waitFor(() => expect(document.querySelector(`[data-page="${detail}"]`)!.textContent).not.toMatch(/00:00:\d[1-9]|00:00:[1-9]/))
  expect(unused.payStatus).toBe('1')
  await back()
  await dialogs().findByText('订单超时,已取消')
  await awaitPage('pages/car/order')
  expect(unused.payStatus).toBe('2')
})

test.each([detail, 'pagesOrder/card/pay'])('if the server doesn\'t answer for a while, %s reports this only once', async (address) => {
  Object.assign(unused, { payStatus: '1', payBefore: Date.now() + 600000 })
  await openApp(`/${address}?orderId=${unused.id}`)
  await page().findByRole('button', { name: /支付/ })
  await push('/pagesSub/mime/about')
  const toasts = collectToasts()
  const lost = loseAnswers(`/servicePackageOrder/${unused.id}`, 4)
  await back()
  // Fires `online` about every 100 ms to provoke further requests until four answers are lost.
  // Four failures may still lead to just one message.
  while (!await Promise.race([lost.then(() => true), wait(100)])) window.dispatchEvent(new Event('online'))
  await awaitReturn()
  await page().findByRole('button', { name: /支付/ })
  await waitFor(() => expect(toasts).toEqual(['网络异常，请检查网络']))
})

test('a page whose address has only the order\'s number lets the user pay a prepaid card', async () => {
  Object.assign(unused, { payStatus: '1', payBefore: Date.now() + 60000 })
  await openApp(`/pagesOrder/card/pay?orderId=${unused.id}`)
  await tap('推荐使用微信支付')
  await tap('立即支付')
  await awaitPage('pagesSub/pay/paymentResult')
  expect(unused.payStatus).toBe('3')
})

test('a used card can\'t be refunded; an unused card can, even if the server\'s answer gets lost', async () => {
  // Walks through the whole refund form. The first submission leaves out the reason, to show that
  // the form asks for it.
  const apply = async (id: string) => {
    await openApp('/pages/car/order?moduleCode=1')
    await push(`/${detail}`, { orderId: id })
    await tap('申请退款')
    await awaitPage('pagesOrder/cardOrder/refundCom')
    fireEvent.click(await page().findByRole('button', { name: '提交' }))
    await dialogs().findByText('请选择退款原因')
    fireEvent.click(page().getByPlaceholderText('请选择退款原因'))
    await tap('其他', dialogs)
    await type('请输入具体的退款原因', '搬家了')
    await tap('提交')
    await tap('确定', dialogs)
  }
  await apply('885')
  await dialogs().findByText(refusalPattern('卡券中的服务已被使用，不可申请退款'))
  expect(page().getByPlaceholderText<HTMLInputElement>('请输入具体的退款原因').value).toBe('搬家了')
  // Set only now, so that the lost answer belongs to the second application and not to the refused
  // one.
  loseAnswers('/applyRefund', 1)
  await apply(unused.id)
  await dialogs().findByText('退款申请提交成功')
  await awaitPage(detail)
  await page().findByRole('heading', { name: '退款中' })
  expect(unused).toMatchObject({ payStatus: '5', refundMoney: 329 })
})

test('if a card was for a single visit, the user can review the visit and pay for extra work on the card\'s page', async () => {
  await openApp(`/${detail}?orderId=882`)
  await tap('评价')
  // Picks the fifth choice of the rating. A rating alone isn't enough, so the first 确定 asks for a
  // comment.
  fireEvent.click((await page().findAllByRole('radio'))[4])
  await tap('确定')
  await dialogs().findByText('请先评论')
  await type('请输入评价内容', '收得很整齐')
  await tap('确定')
  await page().findByText('收得很整齐')
  await tap('补差价')
  await type('请输入金额', '20')
  expect(page().getByPlaceholderText<HTMLInputElement>('请选择补差价原因').value).toBe('服务超时')
  // Several buttons may have this name, and the last one belongs to the extra payment.
  fireEvent.click(page().getAllByRole('button', { name: '去支付' }).at(-1)!)
  await awaitPage('pagesOrder/makePricePay')
  await tap('微信支付')
  await tap('立即支付')
  await awaitPage('pagesSub/pay/paymentResult')
  await tap('查看订单')
  await awaitPage('pagesOrder/orderDetail')
  await waitFor(() => expect(document.querySelector('.page.top')!.textContent).toContain('订单状态已支付'))
})

// A quantity of 0 counts as 1, 10 / 3 is rounded to 3.33, and a given price wins over the order's
// total.
test.each([
  [{ orderMoney: 30, buyQuantity: 3 }, 10],
  [{ orderMoney: 12.5, buyQuantity: 0 }, 12.5],
  [{ realMoney: 10, buyQuantity: 3 }, 3.33],
  [{ price: 8, orderMoney: 30 }, 8],
  [{}, 0],
])('with the order %j, one card costs %d yuan', (order, price) => expect(unitPriceOf({ id: '1', ...order })).toBe(price))

// The end loses its year if both dates share it, and a missing date leaves the other one on its
// own.
test.each([
  ['2026-03-01T08:00:00.000Z', '2026-08-28 23:59:59', '2026.03.01-08.28'],
  ['2026-12-01 08:00:00', '2027-05-30', '2026.12.01-2027.05.30'],
  [undefined, '2027-05-30', '有效期至 2027.05.30'],
  ['2026-12-01', undefined, '2026.12.01'],
  [undefined, undefined, '暂无有效期'],
])('a card that was bought %s and is valid until %s shows "%s"', (purchaseTime, invalidEndDate, text) =>
  expect(daysOf({ id: '1', purchaseTime, invalidEndDate })).toBe(text))
