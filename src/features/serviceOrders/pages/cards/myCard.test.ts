/*
 * Checks what a user can do with the cards they hold: redeem a code, book visits, and recover when
 * answers are late or lost or the card has changed elsewhere. The tests share the sandbox's live
 * orders and cards and run in order, so each booking on card 885 lowers the uses left for later
 * tests. The bookings therefore choose different hours. A new visit lands at the front of
 * `orders`, which is why `orders[0]` is the latest.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { beforeAll, expect, onTestFinished, test } from 'vitest'
import { toast } from '@/platform/dialogs'
import { reopenPages, topPage } from '@/platform/pages'
import { cardsOf } from '~/sandbox/features/serviceOrders/cardOrders'
import { serviceOrdersOf } from '~/sandbox/features/serviceOrders/serviceOrders'
import { catalogueOf } from '~/sandbox/ground/services'
import { dialogs, awaitNetworkError, ageLostAnswer, moveClock, openApp, page, awaitPage, signIn, tap, type } from '~/test/app'
import { delayAnswers, goOfflineAfter, loseAnswers, refusalPattern, rewriteAnswers, sandbox } from '~/test/sandbox'
import { validityOf } from './MyCards/validityOf'

const orders = serviceOrdersOf(sandbox.world)

beforeAll(async () => {
  await openApp()
  await signIn()
})

test('when the user has redeemed a code, they see their usable cards, even if the list showed the used ones', async () => {
  await openApp('/pagesOrder/myCard/index')
  await tap('失效卡券')
  // Both labels must be found, since each `getByText` throws if its text is missing and `waitFor`
  // then tries again.
  await waitFor(() => [page().getByText('已使用'), page().getByText('已失效')])
  await tap('兑换卡券')
  await type('请输入10位兑换码', 'cool2026ac')
  await tap('确认兑换')
  // The used cards are gone from view, and the redeemed card brings the usable ones to three.
  await waitFor(() => expect([page().queryByText('已失效'), page().getAllByText('立即使用').length]).toEqual([null, 3]))
  expect(page().getByText('清凉一夏卡')).toBeTruthy()
})

test('when a visit is booked with a card, the card has one use less, and the visit is in the orders as paid', async () => {
  const { id } = catalogueOf(sandbox.world).services.find(({ title }) => title === '日常保洁')!
  // Removes the id from the service's record, so the booking can't rely on finding it there. The
  // returned function undoes this when the test ends, even if it fails.
  onTestFinished(rewriteAnswers(`/app/service/queryServiceInfoById/${id}`, service => ({ ...service, id: undefined })))
  await openApp('/pagesOrder/myCard/index')
  await tap('安心保洁季卡')
  await waitFor(() => page().getByText('剩余4次'))
  fireEvent.click(page().getAllByText('立即预约')[0])
  await waitFor(() => expect(topPage()?.path).toBe('pagesOrder/cardPay/index'))
  await waitFor(() => page().getByText(/江畔云庭 西兴街道/))
  for (const text of ['选择上门时间', '后天', '13:00-14:00', '确定']) await tap(text)
  const button = await page().findByRole('button', { name: '确认预约' })
  const before = orders.length
  // A double tap must spend only one use and make only one visit.
  fireEvent.click(button)
  fireEvent.click(button)
  await dialogs().findByText('预约成功')
  await waitFor(() => page().getByText('剩余3次'))
  expect([orders.length - before, orders[0].realMoney, orders[0].appointmentStatus]).toEqual([1, 0, '2'])
  // `used` counts the spent uses, not the remaining ones; after this booking both happen to be 3.
  expect(cardsOf(sandbox.world).find(({ id }) => id === '885')!.used).toEqual({ 日常保洁: 3 })
})

test('the default address doesn\'t replace the one that the user has chosen while the page was still loading it', async () => {
  await openApp('/pagesOrder/myCard/detail?id=885')
  // Holds back the address list once, while the form opens, so the user's choice comes before the
  // default address.
  const letThrough = delayAnswers('/userAddressManage/list', 1)
  fireEvent.click((await page().findAllByText('立即预约'))[0])
  await awaitPage('pagesOrder/cardPay/index')
  await tap('请选择服务地址')
  await tap(/云帆大厦/)
  await waitFor(() => expect(page().queryByText('请选择服务地址')).toBeNull())
  letThrough()
  await page().findByRole('button', { name: '选择上门时间' })
  // `getByText` throws if the late default has replaced the chosen address.
  page().getByText(/云帆大厦/)
})

test('if the app reloads right after a booking, the form doesn\'t show the booked time again', async () => {
  await openApp('/pagesOrder/myCard/detail?id=885')
  fireEvent.click((await page().findAllByText('立即预约'))[0])
  await awaitPage('pagesOrder/cardPay/index')
  for (const text of ['请选择上门时间', '后天', '16:00-17:00', '确定']) await tap(text)
  toast('') // removes the message of the last booking
  fireEvent.click(await page().findByRole('button', { name: '确认预约' }))
  await dialogs().findByText('预约成功')
  // Keeps the form's page and a copy of the stored entries as they are right after the booking.
  // Putting both back after a fresh start imitates a reload.
  const [form, kept] = [topPage()!, { ...localStorage }]
  await openApp('/pages/home/home')
  Object.assign(localStorage, kept)
  await reopenPages([form])
  await page().findByRole('button', { name: '选择上门时间' })
})

test('a visit can be booked even if the record of the service can\'t be loaded', async () => {
  const service = catalogueOf(sandbox.world).services.find(({ title }) => title === '日常保洁')!
  service.stockControlEnabled = 'N'
  // Loses enough answers that the form has to manage without the service's record.
  loseAnswers(`/app/service/queryServiceInfoById/${service.id}`, 9)
  await openApp('/pagesOrder/myCard/detail?id=885')
  fireEvent.click((await page().findAllByText('立即预约'))[0])
  await awaitPage('pagesOrder/cardPay/index')
  for (const text of ['请选择上门时间', '后天', '14:00-15:00', '确定']) await tap(text)
  fireEvent.click(await page().findByRole('button', { name: '确认预约' }))
  await waitFor(() => expect(orders[0].appointmentTime).toMatch(/ 14:00-15:00$/))
})

test('a visit can be booked again if the answer to the first booking got lost and that visit was cancelled', async () => {
  await openApp('/pagesOrder/myCard/detail?id=885')
  fireEvent.click((await page().findAllByText('立即预约'))[0])
  await awaitPage('pagesOrder/cardPay/index')
  for (const text of ['请选择上门时间', '后天', '10:00-11:00', '确定']) await tap(text)
  // The connection breaks once the booking request has gone out, so the server has the visit while
  // the app is left without a result.
  const comeBack = goOfflineAfter('/userOrder/addByPackage')
  const book = async () => fireEvent.click(await page().findByRole('button', { name: '确认预约' }))
  await book()
  await waitFor(() => dialogs().getByText('正在确认结果，请稍候'))
  await awaitNetworkError()
  comeBack()
  ageLostAnswer('card-visit:885')
  // The visit from the unanswered request. It is cancelled by hand here, so the card's uses have
  // to be given back by hand too.
  const [first] = orders
  first.appointmentStatus = '0'
  cardsOf(sandbox.world).find(({ id }) => id === '885')!.used = {}
  await book()
  await dialogs().findByText('预约成功')
  // Compares the objects themselves: the second attempt must make a new visit and not take the
  // cancelled one for its result.
  expect(orders[0]).not.toBe(first)
})

test('if the last use of a card was spent on another phone, the app says so, and the user\'s entries stay', async () => {
  const card = cardsOf(sandbox.world).find(({ id }) => id === '885')!
  await openApp('/pagesOrder/myCard/detail?id=885')
  // The last service on the card is 双面擦玻璃, whose single use is spent below.
  fireEvent.click((await page().findAllByText('立即预约')).at(-1)!)
  await waitFor(() => expect(topPage()?.path).toBe('pagesOrder/cardPay/index'))
  for (const text of ['请选择上门时间', '后天', '15:00-16:00', '确定']) await tap(text)
  await type('您可以补充描述需求', '带鞋套')
  // Spends the use after the form has opened, so the page still believes that it is available and
  // only the server can refuse.
  card.used = { ...card.used, 双面擦玻璃: 1 }
  const before = orders.length
  fireEvent.click(await page().findByRole('button', { name: '确认预约' }))
  await dialogs().findByText(refusalPattern('该服务项目已不可用'))
  // No visit was added, and the count didn't rise to 2.
  expect([orders.length - before, card.used.双面擦玻璃]).toEqual([0, 1])
  expect(page().getByPlaceholderText<HTMLTextAreaElement>('您可以补充描述需求').value).toBe('带鞋套')
  page().getByText(/15:00-16:00$/)
})

// The hour 8 is padded to 08, an end without a time stays a plain date, and a start on the same
// day as the end is left out.
test.each([
  ['2026-01-05T8:05:00.000Z', '2026-07-04', '2026-01-05 08:05 至 2026-07-04'],
  ['2026-07-04 09:00:00', '2026-07-04 23:59:59', '至 2026-07-04 23:59'],
  [undefined, undefined, '暂无有效期'],
])('a card that was bought %s and is valid until %s shows "%s"', (purchaseTime, invalidEndDate, text) =>
  expect(validityOf({ purchaseTime, invalidEndDate })).toBe(text))

test('while the list of used cards is loading, it doesn\'t show the usable ones', async () => {
  await openApp('/pagesOrder/myCard/index')
  await waitFor(() => page().getAllByText('立即使用'))
  // This promise never settles, so the list stays in its loading state for the rest of the test.
  // Neither the usable cards nor the message for an empty list may appear meanwhile.
  sandbox.get('/app/biz/benefit/servicePackageOrder/mylist', () => new Promise(() => {}))
  await tap('失效卡券')
  await waitFor(() => expect(page().queryByText('安心保洁季卡')).toBeNull())
  expect(page().queryByText('暂无失效卡券')).toBeNull()
})

test('a visit can\'t be booked if its hour has passed while the page was open', async () => {
  await openApp('/pagesOrder/myCard/detail?id=885')
  fireEvent.click((await page().findAllByText('立即预约'))[0])
  await awaitPage('pagesOrder/cardPay/index')
  for (const text of ['请选择上门时间', '明天', '13:00-14:00', '确定']) await tap(text)
  const before = orders.length
  // Three days take the clock past tomorrow's 14:00. The form is already filled in, so the check
  // has to happen at the moment of booking.
  moveClock(3 * 24 * 3600_000)
  fireEvent.click(page().getByRole('button', { name: '确认预约' }))
  await dialogs().findByText('该时段已过，请重新选择上门时间')
  // The passed time is cleared, and the form asks for a new one.
  await page().findByText('选择上门时间')
  expect(orders).toHaveLength(before)
})
