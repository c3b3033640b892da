/*
 * Runs the orders tab in the whole app against a sandbox server and checks links, filters,
 * payments, rented courts and the joining of lists. The tests share one app, one sign-in at the
 * start and the data of `sandbox.world`, which many of them change in place to play the part of
 * the server. Their order therefore matters: a later test finds what an earlier one has left.
 * Where timing counts, `delayAnswers` holds an answer back until the test calls the function that
 * it returned.
 */
import { fireEvent, waitFor, within } from '@testing-library/dom'
import { beforeAll, expect, test } from 'vitest'
import type { ServiceOrder } from '@/api/serviceOrder'
import { usePagedRows } from '@/composables/usePagedRows'
import dayjs from '@/platform/dayjs'
import { back, pageStack } from '@/platform/pages'
import { wait } from '@/platform/timers'
import { store } from '@/store'
import { nextStep, serviceOrdersOf } from '~/sandbox/features/serviceOrders/serviceOrders'
import { rentBookingsOf } from '~/sandbox/features/venues/venueRent'
import { venueReservationsOf } from '~/sandbox/features/venues/venueReservations'
import { Refusal } from '~/sandbox/http'
import { dialogs, inPage, openApp, page, signIn, tap } from '~/test/app'
import { delayAnswers, restoreGuarantees, sandbox } from '~/test/sandbox'
import { findModule } from './OrdersTab/orderModules'

/**
 * This is the array that the sandbox itself works with, so a change here shows in the next answers
 * of the server.
 */
const serviceOrders = serviceOrdersOf(sandbox.world)
/**
 * An unpaid order of the user who signs in below. The tests of the payment change it, and it is
 * the pattern for the many orders near the end.
 */
const order = serviceOrders.find(({ appointmentStatus, userId }) => userId === '1' && appointmentStatus === '1')!
const paths = () => pageStack.map(({ path }) => path)
const cashier = 'pagesSub/pay/paymentAllinpayCashier'

/**
 * While this is true, the server refuses to send a single service order. A test that sets it must
 * set it back for the next ones.
 */
let broken = false
sandbox.get('/app/biz/benefit/userOrder/:id', ({ params }) => {
  if (broken) throw new Refusal('系统繁忙')
  // The app gets the seconds left and not the moment itself, so `payBefore` is taken out of the
  // answer. The seconds are rounded down: just under 3000 ms gives 2.
  const { payBefore, ...found } = serviceOrders.find(({ id }) => id === params.id)!
  return { ...found, payTimeOutCountDown: Math.floor((payBefore - Date.now()) / 1000) }
})

beforeAll(async () => {
  await openApp()
  await signIn()
})

test('a shortcut opens the orders with its own filter', async () => {
  for (const [query, status] of [['types=1', '待支付'], ['types=2', '待服务'], ['types=8', '退款中'], ['types=0', '全部'], ['moduleCode=1', '全部']]) {
    await openApp(`/pages/car/order?${query}`)
    // More than one tab can be selected at a time, and the last one belongs to the filters.
    await waitFor(() => expect(page().getAllByRole('tab', { selected: true }).at(-1)!.textContent).toBe(status))
  }
})

test('if the user opens another kind of orders while an order loads for its payment, no cashier opens', async () => {
  await openApp('/pages/car/order?types=1')
  // Held back before the tap, so that the user can change to another kind of orders while the
  // order is still loading.
  const answer = delayAnswers(`/userOrder/${order.id}`)
  await tap('去支付')
  await tap('共享空间')
  answer()
  // Nothing visible marks a cashier that doesn't open, so the test gives it time to appear before
  // it looks at the pages.
  await wait(700)
  expect(paths()).toEqual(['pages/car/order'])
})

test('only the server decides whether the time to pay is over, and two taps open only one cashier', async () => {
  await openApp('/pages/car/order?types=1')
  broken = true
  await tap('去支付')
  await dialogs().findByText('系统繁忙')
  broken = false
  // A failed request mustn't count as an order whose time is over, so the order is still unpaid.
  expect(order.appointmentStatus).toBe('1')

  const button = await page().findByRole('button', { name: '去支付' })
  // Both clicks happen in the same task on the same button, before an answer can arrive. The page
  // stack must still hold one cashier.
  fireEvent.click(button)
  fireEvent.click(button)
  await waitFor(() => expect(paths()).toEqual(['pages/car/order', cashier]))
  await back()
  await dialogs().findByText('已取消支付')

  // The order runs out in 3 seconds by the server's clock. After that, it must leave the filter
  // 待支付, which then has no orders.
  order.payBefore = Date.now() + 3000
  await tap('去支付')
  await dialogs().findByText('订单已超时')
  await page().findByText('暂无订单')
  expect(order.appointmentStatus).toBe('0')
})

test('the page of an order shows the data from the list if the server sends nothing', async () => {
  await openApp('/pages/car/order')
  broken = true
  // Opens the order from its card while the server refuses to send it, so the heading 待服务 can only
  // come from the row of the list.
  await tap('半天陪诊')
  await dialogs().findByText('系统繁忙')
  await page().findByRole('heading', { name: '待服务' })
  broken = false
})

test('when the user comes back to the list, it shows the new state of a visit', async () => {
  const visit = serviceOrders.find(({ serviceName }) => serviceName === '半天陪诊')!
  await openApp('/pages/car/order')
  // The element is kept, and the last check reads it again. It holds only if the list updates this
  // card in place; a new card in its stead would leave the old text here.
  const card = (await page().findByText('半天陪诊')).closest('article')!
  expect(card.textContent).toContain('待服务')
  // Moves the visit on at the server while the app knows nothing of it. The list can learn it only
  // by asking again after the return.
  nextStep(sandbox.world, visit.id)
  await tap('再来一单', () => within(card))
  await waitFor(() => expect(paths().at(-1)).toBe('pagesOrder/pay/index'))
  await back()
  await waitFor(() => expect(card.textContent).toContain('服务中'))
})

// Each row has the code of a module, a filter, a text from an order that matches the filter, and a
// text from one that doesn't.
test.each([
  [3, '待支付', '1号羽毛球场', '邻里会客厅'],
  [4, '待核销', '全麦吐司 400g×2袋', '西湖龙井 明前特级 100g'],
  [5, '失败', '用户 · 100003', '用户 · 200001'],
  [6, '已退款', '配件缺货，退款', '换锁芯'],
  [7, '已送回', '洗衣柜自助', '上门取送'],
  [8, '待自提', '请到2号窗口取餐', '番茄牛腩饭'],
])('module %i lists all of its orders, and with the filter "%s" only those', async (code, filter, matching, other) => {
  await openApp(`/pages/car/order?moduleCode=${code}`)
  // The orders show the nickname of the signed-in user where the table has 用户.
  const name = (text: string) => text.replace('用户', store.userInfo.nickName!)
  // The other order must be seen first, or its absence after the click would prove nothing.
  await page().findAllByText(name(other))
  fireEvent.click(page().getByRole('tab', { name: filter }))
  await waitFor(() => expect(page().queryByText(name(other))).toBeNull())
  await page().findByText(name(matching))
  // Checked again after the matching order has appeared, in case the other one came back with the
  // answer.
  expect(page().queryByText(name(other))).toBeNull()
})

test('an order at a service point shows an amount as paid only if the money was taken', async () => {
  await openApp('/pages/car/order?moduleCode=6')
  // Goes from each place with this status text up to its card and joins the texts of the cards, so
  // one check covers several orders.
  const cardsOf = async (status: string) => (await page().findAllByText(status)).map(state => state.closest('article')!.textContent).join()
  expect(await cardsOf('交易失败')).toContain('订单金额¥32.00')
  expect(await cardsOf('交易完成')).toContain('实缴¥40.00')
})

test('the user can pay for a booked venue in the tab, and can open its door after a confirmation', async () => {
  await openApp('/pages/car/order?moduleCode=3')
  await tap('去支付')
  await waitFor(() => expect(paths()).toEqual(['pages/car/order', cashier]))
  await back()

  let opened = ''
  // Keeps the id that the app sends and answers with nothing, which is enough for the app to show
  // 开门成功.
  sandbox.post('/app/communityNewVenueActivityReservation/export', ({ body }) => void (opened = body.id))
  // Finds the card by the end of its order number, which is the id that the door request must
  // carry.
  const card = within((await page().findByText(/CD\d+3099/)).closest('article')!)
  await tap('开门', () => card)
  await tap('确定', dialogs)
  await dialogs().findByText('开门成功')
  expect(opened).toBe('3099')
})

test('rented courts stand among the unpaid orders too, and the list is called empty only if there are none', async () => {
  const bookings = rentBookingsOf(sandbox.world)
  // A copy of a booking that is unpaid and can still be paid for one hour, 3600_000 ms.
  const unpaid = { ...bookings[0], id: '3190', userId: '1', newVenueName: '夜场羽毛球馆', status: '0', payStatus: '1', payBefore: Date.now() + 3600_000 }
  bookings.unshift(unpaid)
  // Takes all unpaid reservations out of 待支付, so that the rented court alone decides whether the
  // list is empty.
  for (const booking of venueReservationsOf(sandbox.world)) if (booking.status === '1') booking.status = '4'
  const answer = delayAnswers('/getMyReservationQueryPageList')
  await openApp('/pages/car/order?moduleCode=3')
  fireEvent.click(await page().findByRole('tab', { name: '待支付' }))
  // The answer about rented courts is still held back. By now the list itself has no rows, but the
  // page mustn't call it empty before it knows about the courts.
  await wait(700)
  expect(page().queryByText('暂无订单')).toBeNull()
  answer()
  const card = (await page().findByText('夜场羽毛球馆')).closest<HTMLElement>('.rented-venues')!
  expect(within(card).queryByText('预约中')).toBeNull()
  expect(page().queryByText('暂无订单')).toBeNull()
  fireEvent.click(card)
  await waitFor(() => expect(paths().at(-1)).toBe('pagesProperty/venueRent/apply-list'))

  // Changed while another page is on top. After the return, the rented court must be gone and the
  // list may call itself empty.
  unpaid.status = '4'
  await back()
  await page().findByText('暂无订单')
})

test('rented courts stand above all orders, also if they are over, but below the unpaid orders', async () => {
  const rented = rentBookingsOf(sandbox.world).filter(({ userId }) => userId === '1')
  // All rented courts of the user are over, so their place above the list can't depend on an open
  // booking.
  for (const booking of rented) booking.status = '5'
  venueReservationsOf(sandbox.world).find(({ newVenueName }) => newVenueName === '1号羽毛球场')!.status = '1'
  const cards = () => [...document.querySelectorAll('.page.top article')].map(({ textContent }) => textContent)
  await openApp('/pages/car/order?moduleCode=3')
  // One pattern from start to end shows that the rented courts share one card, in this order, and
  // that it is the first card of the page.
  await waitFor(() => expect(cards()[0]).toMatch(/^场地租借.*邻里会客厅.*云庭健身房.*已完成$/))

  // Now one rented court is unpaid too. Under 待支付 the order changes: first the reservation, then
  // the card with the courts.
  Object.assign(rented[0], { status: '0', payStatus: '1' })
  fireEvent.click(page().getByRole('tab', { name: '待支付' }))
  await waitFor(() => expect(cards()).toEqual([expect.stringContaining('1号羽毛球场'), expect.stringMatching(/^场地租借/)]))
})

test('rented courts that load late don\'t push down the order that the user is about to tap', async () => {
  // Gives the first booking and the first reservation to another user, whose list is then short
  // enough to compare as a whole.
  rentBookingsOf(sandbox.world)[0].userId = venueReservationsOf(sandbox.world)[0].userId = '2'
  await signIn('13800000002')
  const answer = delayAnswers('/getMyReservationQueryPageList')
  await openApp('/pages/car/order?moduleCode=3')
  const cards = () => [...document.querySelectorAll('.page.top article')].map(({ textContent }) => textContent)
  const { newVenueName } = venueReservationsOf(sandbox.world)[0]
  await page().findByText(newVenueName)
  // Lets the list settle before the late answer comes, so that the courts would have to push down
  // a row that the user can already see.
  await wait(700)
  answer()
  const button = await page().findByRole('button', { name: '有新内容' })
  // The courts have arrived but stay hidden behind the button, and the reservation keeps its
  // place. Only the click puts them on top.
  expect(cards()).toEqual([expect.stringContaining(newVenueName)])
  fireEvent.click(button)
  await waitFor(() => expect(cards()).toEqual([expect.stringMatching(/^场地租借/), expect.stringContaining(newVenueName)]))
  expect(page().queryByText('有新内容')).toBeNull()
})

// Each pair gives the number of orders in the states 5 and 8. With 120 and 2, one list ends long
// before the other.
test.each([[60, 60], [120, 2]])('%i orders in one state and %i in another are listed together, the latest first', async (...counts) => {
  restoreGuarantees('order')
  // Replaces the content of the array but keeps the array, which the sandbox goes on using. The
  // times of one state lie 7 hours apart, and those of the second state are 3 hours further back:
  // 0, 7, 14 against 3, 10, 17. No two orders share a time, so there is just one right sequence.
  serviceOrders.splice(0, serviceOrders.length, ...counts.flatMap((count, state) => Array.from({ length: count }, (_, index) => ({
    ...order, id: `${state}-${index}`, appointmentStatus: ['5', '8'][state],
    createTime: dayjs('2026-06-01').subtract(index * 7 + state * 3, 'hour').format('YYYY-MM-DD HH:mm:ss'),
  }))))
  // The times have one format with the largest unit first, so comparing them as text sorts them by
  // time. The new order isn't in this list, because it is added later.
  const ids = [...serviceOrders].sort((one, other) => other.createTime!.localeCompare(one.createTime!)).map(({ id }) => id)
  const { fetchData, statuses } = findModule(0)
  const { value } = statuses.find(({ name }) => name === '已完成')!
  const { rows, status, isDeleted, reload, loadMore, catchUp } = inPage(() =>
    usePagedRows<ServiceOrder>(page => fetchData(page, value), 10, ({ id }) => id))
  await reload()
  await loadMore()
  // Added after two pages, so the rows in the server's list move down by one. The pages that
  // follow must neither repeat a row nor leave one out.
  serviceOrders.unshift({ ...order, id: 'new', appointmentStatus: '5', createTime: '2026-06-02 08:00:00' })
  await wait(400) // The server's lists show the change only after a moment.
  while (status.value === 'more') await loadMore()
  expect(rows.value.map(({ id }) => id)).toEqual(ids)
  // Catching up mustn't mark a row as deleted just because it has moved to another page.
  await catchUp()
  expect(rows.value.filter(row => !isDeleted(row)).map(({ id }) => id)).toEqual(ids)
})

test('an order of the mall is paid on the mall\'s own page, where the user is signed in at once', async () => {
  await openApp('/pages/car/order?moduleCode=4')
  await tap('去付款')
  await waitFor(() => expect(paths().at(-1)).toBe('pagesSub/webview/commonwebview'))
  // The address that the app gives to its web page is fetched directly. The welcome in the answer
  // shows that the address itself signs the user in.
  const { url } = pageStack.at(-1)!.query
  expect(await (await fetch(url)).text()).toMatch(/欢迎光临.*待付款.*立即支付 ¥85.60/s)
})
