/*
 * Tests renting a venue from the form to the payment, mostly through the whole app against a
 * sandbox server whose rows the tests read and change directly. A typical test opens a venue,
 * chooses hours, books, and then checks both what the user reads and which rows exist. The last
 * three tests skip the pages and call the hours and amount functions themselves. The sign-in and
 * the sandbox's rows are shared, so bookings of earlier tests remain, and many tests count from a
 * length taken beforehand.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import { payAmount } from '@/features/venues/payAmount'
import { nextEightDays } from '@/features/venues/useEightDays'
import { back } from '@/platform/pages'
import { wait } from '@/platform/timers'
import { rentBookingsOf, rentVenuesOf, venueRent } from '~/sandbox/features/venues/venueRent'
import { endTrade } from '~/sandbox/ground/payments'
import { Refusal } from '~/sandbox/http'
import {
  confirmPayment, dialogs, enterPayPassword, collectToasts, moveClock, topPath, openApp, page, awaitPage, setTimeOfDay, signIn, tap,
} from '~/test/app'
import { goOfflineAfter, loseAnswers, refusalPattern, rewriteAnswers, sandbox } from '~/test/sandbox'
import { payInWechat } from '~/test/wechat'
import { openingOf } from './RentBooking/rentHours'
import { useRentHours } from './RentBooking/useRentHours'

const { world } = sandbox
const rented = rentBookingsOf(world)
const venues = rentVenuesOf(world)
const days = nextEightDays()
/**
 * The tests read index 0 as the latest booking. The filter makes a new array around the same row
 * objects, so a row kept in a variable still shows later changes of its status.
 */
const newBookings = () => rented.filter(({ userId, id }) => userId === '1' && Number(id) > 3100)
const cashier = 'pagesSub/pay/paymentAllinpayCashier'
const form = 'pagesProperty/venueRent/venueRentApply'
const bookingsPage = 'pagesProperty/venueRent/apply-list'

async function open(name: string) {
  const venue = venues.find(venue => venue.name === name)!
  // Status 4 means cancelled. Without this step, bookings from earlier tests could occupy the
  // hours or bring up the question about an unpaid booking.
  for (const booking of rented) if (booking.newVenueId === venue.id) booking.status = '4'
  await openApp(`/pagesProperty/venueRent/venueRentApply?venueId=${venue.id}&date=${days[2].date}`)
  await page().findByText(name)
  return venue
}
/**
 * The sheet for choosing hours has a button with the same name. The page's own button is the last
 * match, the sheet's the first.
 */
const bookButton = () => page().getAllByRole('button', { name: '立即预约' }).at(-1)!
async function book(amount: string) {
  // The price comes from the server, so a click before it has arrived would meet a disabled button
  // or an old amount.
  await waitFor(() => {
    expect(document.querySelector('.page.top .total-bar')!.textContent).toContain(amount)
    expect(bookButton()).toHaveProperty('disabled', false)
  })
  fireEvent.click(bookButton())
  // The second click imitates a double tap, which must not lead to a second booking.
  fireEvent.click(bookButton())
}

/**
 * Each step of `more` adds an hour to the initial one, so 1 gives two hours. The function returns
 * once the form's card shows the confirmed time.
 */
async function chooseHours(more = 0) {
  await tap('时间选择')
  for (let hour = 0; hour < more; hour++) await tap('延长一小时')
  fireEvent.click(page().getAllByRole('button', { name: '立即预约', hidden: true })[0])
  await page().findByText(/\d日 \d\d:00-/, { selector: '.hours-card *' })
}

beforeAll(async () => {
  await openApp()
  await signIn()
})

test('if the answer to a booking gets lost, it is made only once; after the payment in another app, the orders tab opens', async () => {
  await open('羽毛球馆 1号场')
  await chooseHours()
  await tap('请选择优惠券')
  await tap('球友九折券')
  // One hour costs 40, which is below the coupon's threshold. Two hours cost 80, and 10% off
  // leaves the 72 expected below.
  await dialogs().findByText('未达到优惠券使用门槛')
  await tap('不使用优惠券')
  await chooseHours(1)
  await tap('请选择优惠券')
  await tap('球友九折券')
  loseAnswers('/communityNewVenueReservation/add', 1)
  const toasts = collectToasts()
  await book('72.00')
  await tap('是的', dialogs)
  await awaitPage(cashier)
  // The lost answer has to be recovered without a network message to the user.
  expect(toasts.join()).not.toContain('网络')
  await confirmPayment('72.00')
  await awaitPage('pages/car/order')
  await waitFor(() => page().getByText('羽毛球馆 1号场'))
  // An array in toMatchObject must also agree in length, so this proves that there is exactly one
  // booking. It relies on no earlier test having made one.
  expect(newBookings()).toMatchObject([{ status: '1', amount: 72, startTime: '08:00', endTime: '10:00', reservationDate: days[2].date }])
})

test('a court that is open in the evening can be booked for today', async () => {
  setTimeOfDay('19:30')
  await openApp(`/pagesProperty/venueRent/venueRentApply?venueId=${venues.find(({ endTime }) => endTime === '22:00')!.id}`)
  await tap('请选择预约时间')
  // The suggested start is the next full minute after 19:30.
  await page().findByText('19:31')
})

test('once the pool has closed, it sells no more tickets for today, but cards and tickets for later days', async () => {
  setTimeOfDay('22:05')
  const form = (day: number) => `/pagesProperty/venueRent/venueRentApply?venueId=9&date=${days[day].date}`
  await openApp(form(0))
  await page().findByText('35.00元')
  const before = newBookings().length
  await tap('立即预约')
  await dialogs().findByText('今日已过开放时间，请在场地列表选择其他日期')
  // The refusal must come before anything is sent, so the number of rows stays the same.
  expect(newBookings().length).toBe(before)
  await tap(/^月卡/)
  await book('280.00')
  await awaitPage(cashier)
  await openApp(form(1))
  // The card booked above is still unpaid, so the form asks about it when it opens again. This
  // answer goes on with a further booking.
  await tap('再约一个', dialogs)
  await book('35.00')
  await awaitPage(cashier)
})

test('if somebody else was faster, the user reads so, sees the taken hours and keeps their entries', async () => {
  const venue = await open('羽毛球馆 2号场')
  await chooseHours(1)
  fireEvent.input(page().getByPlaceholderText('请输入用途'), { target: { value: '陪孩子练球' } })
  const others = rented.find(({ userId, newVenueId }) => !userId && newVenueId === venue.id)!
  // The neighbour's row changes after the hours have been chosen, so the form still holds
  // 08:00-10:00, which now collides with 09:00-10:00.
  Object.assign(others, { status: '1', reservationDate: days[2].date, startTime: '09:00', endTime: '10:00' })
  const before = newBookings().length
  await book('80.00')
  await dialogs().findByText('手慢了，该时段刚刚被预约，请选择其他时间')
  // The hour turns up as used without a reload of the page, so the form has fetched the taken
  // hours again after the refusal.
  await waitFor(() => expect(page().getAllByText('09')[0].closest('li')!.className).toContain('used'))
  expect(page().getByText(/\d日 08:00-10:00/, { selector: '.hours-card *' })).toBeTruthy()
  expect(page().getByPlaceholderText<HTMLInputElement>('请输入用途').value).toBe('陪孩子练球')
  expect([newBookings().length, topPath()]).toEqual([before, 'pagesProperty/venueRent/venueRentApply'])
})

test('a user who has left the cashier can still pay the same booking; if they choose other hours, a new booking replaces it', async () => {
  await open('半场篮球')
  await chooseHours()
  const before = newBookings().length
  // Both rounds go to the cashier and back with the same hours. The second has to reuse the first
  // round's booking, hence one new row after the loop.
  for (let tries = 0; tries < 2; tries++) {
    await book('60.00')
    await awaitPage(cashier)
    await back()
    await awaitPage(form)
  }
  expect(newBookings().length).toBe(before + 1)
  await chooseHours(1)
  expect(page().queryByText(/^所选时段已有预约/)).toBeNull()
  // The cancellation reaches the server but its answer is lost. The app must still find out that
  // the old booking is gone before it goes on to the cashier.
  loseAnswers('/communityNewVenueReservation/cancelOrder', 1)
  await book('120.00')
  await awaitPage(cashier)
  // The replacement comes first in the list: two hours from 09:00, unpaid, ahead of the cancelled
  // hour.
  expect(newBookings().slice(0, 2)).toMatchObject([{ status: '0', endTime: '11:00' }, { status: '4', endTime: '10:00' }])

  await openApp(`/pagesProperty/venueRent/venueRentApply?venueId=3&date=${days[2].date}`)
  await dialogs().findByText(/^您还有一个待支付的预约：半场篮球.* 09:00-11:00$/)
  await tap('去支付', dialogs)
  await awaitPage(bookingsPage)
  await tap('取消订单')
  await tap('确定', dialogs)
  await waitFor(() => expect(newBookings()[0].status).toBe('4'))
  await wait(400) // The server's list shows the change only after a moment.
  await back()
  await chooseHours()
  await book('60.00')
  await awaitPage(cashier)

  let trade = ''
  // The mock notes the trade number from the path and returns without a payment. The test can then
  // finish the trade itself, at the moment it wants.
  payInWechat.mockImplementationOnce(async ({ path }) => void ([, trade] = /reqsn=(\w+)/.exec(path!)!))
  await confirmPayment('60.00')
  await waitFor(() => expect(trade).toBeTruthy())
  // The money arrives while the app knows nothing of it. Opening the form afterwards has to
  // discover the payment and offer no second one for that booking.
  endTrade(world, trade, true)
  await openApp('/pagesProperty/venueRent/venueRentApply?venueId=3')
  await dialogs().findByText('上一笔 ¥60.00 已支付成功')
  await tap('去查看', dialogs)
  await awaitPage('pages/car/order')
  expect(newBookings()[0].status).toBe('1')
})

test('an unpaid booking is cancelled only if the new one can be had, and the user reads which one it was', async () => {
  const venue = await open('羽毛球馆 2号场')
  await chooseHours()
  await book('40.00')
  await awaitPage(cashier)
  await back()
  await awaitPage(form)
  const [first] = newBookings()
  const neighbour = rented.find(({ userId, newVenueId }) => !userId && newVenueId === venue.id)!
  // The second hour is now taken, while the user's own unpaid booking holds the first. Extending
  // to 08:00-10:00 must fail because of the neighbour, not because of the user's own hour.
  Object.assign(neighbour, { status: '1', reservationDate: days[2].date, startTime: '09:00', endTime: '10:00' })
  await chooseHours(1)
  await book('80.00')
  await dialogs().findByText('该时段已被预约，请选择其他时间')
  // No newer row has appeared, and the old booking is still unpaid rather than cancelled.
  expect([newBookings()[0], first.status]).toEqual([first, '0'])

  // The neighbour has booked the previous day only, so the same two hours are free here and the
  // replacement may go ahead.
  await tap(days[3].day)
  await chooseHours()
  await wait(600) // until the sheet has closed
  await book('80.00')
  await dialogs().findByText(`已取消待支付的预约：羽毛球馆 2号场 ${days[2].date.replaceAll('-', '/')} 08:00-09:00`)
  await awaitPage(cashier)
  await back()
  await awaitPage(form)
  const [second] = newBookings()
  expect([second.reservationDate, second.status, first.status]).toEqual([days[3].date, '0', '4'])

  // The neighbour books just after the app has seen that the hours are free.
  sandbox.post('/app/communityNewVenueReservation/getTimeSlot', () => [])
  // Registers the usual answers again, even if the test fails, so that later tests don't get the
  // empty list of taken hours.
  onTestFinished(() => venueRent(sandbox))
  await tap(days[2].day)
  await chooseHours()
  await wait(600)
  await book('80.00')
  await dialogs().findByText('手慢了，该时段刚刚被预约，请选择其他时间（之前未支付的订单已取消）')
  // The app saw free hours and cancelled the old booking before the server refused the new one.
  // This is why the message also has to mention the cancellation.
  expect(second.status).toBe('4')
})

test('if the server refuses to let the user pay or cancel a booking, they can still book another day', async () => {
  for (const call of ['pay', 'cancelOrder']) {
    // Both calls refuse, so the old booking can be neither paid nor removed and must not block the
    // user.
    sandbox.post(`/app/communityNewVenueReservation/${call}`, () => Promise.reject(new Refusal('订单已关闭')))
  }
  onTestFinished(() => venueRent(sandbox))
  await open('半场篮球')
  await chooseHours()
  for (let tries = 0; tries < 2; tries++) {
    await book('60.00')
    await awaitPage(cashier)
    await tap('微信支付')
    await confirmPayment('60.00')
    await tap('重新支付')
    await back()
    await awaitPage(form)
  }
  await tap(days[3].day)
  await chooseHours()
  await book('60.00')
  await awaitPage(cashier)
  // Both bookings stay unpaid: the refused cancellation left the older one as it was, and the new
  // day got its own row.
  expect(newBookings().slice(0, 2)).toMatchObject([
    { status: '0', reservationDate: days[3].date }, { status: '0', reservationDate: days[2].date },
  ])
})

test('if the answer to a booking gets lost and the booking is cancelled meanwhile, the user can book again', async () => {
  await open('羽毛球馆 1号场')
  await chooseHours()
  const before = newBookings().length
  // The booking still reaches the server, which is why a row exists below although the user reads
  // a network error.
  const comeBack = goOfflineAfter('/communityNewVenueReservation/add')
  await book('40.00')
  await dialogs().findByText(/网络异常/)
  // The first attempt has to be over before the connection returns; otherwise it could still
  // succeed by itself.
  await waitFor(() => expect(bookButton().classList).not.toContain('van-button--loading'))
  comeBack()
  newBookings()[0].status = '4'
  moveClock(60_000)
  await book('40.00')
  await awaitPage(cashier)
  // The slice takes exactly the rows added since `before`, so a third booking would make the
  // lengths differ and fail the test.
  expect(newBookings().slice(0, newBookings().length - before)).toMatchObject([{ status: '0' }, { status: '4' }])
})

test('if the server answers a booking without its number, the app finds the booking in the list, or says that there is none', async () => {
  await open('羽毛球馆 1号场')
  await chooseHours()
  const before = newBookings().length
  // The answer is rewritten on its way back, so the server has made the row and the app can find
  // it in the list.
  const stop = rewriteAnswers('/communityNewVenueReservation/add', () => null)
  await book('40.00')
  await tap('是的', dialogs)
  await awaitPage(cashier)
  expect(newBookings().length).toBe(before + 1)
  stop()

  await open('羽毛球馆 2号场')
  await chooseHours()
  // This handler replaces the server's own, so no row is made and the search in the list finds
  // nothing.
  sandbox.post('/app/communityNewVenueReservation/add', () => null)
  onTestFinished(() => venueRent(sandbox))
  await book('40.00')
  await dialogs().findByText('订单创建失败')
  expect(topPath()).toBe(form)
})

test('if the user pays after the time limit, no money is taken, and they read that the booking is cancelled', async () => {
  await open('音乐排练房')
  await chooseHours()
  // The listed rows carry `payAmount` in place of `amount`. The sum due is therefore 55, while the
  // form shows 50, and the app has to ask before it goes on.
  const stop = rewriteAnswers('/getMyReservationQueryPageList', row => ({ ...row, amount: undefined, payAmount: 55 }))
  await book('50.00')
  await dialogs().findByText('应付金额已由 ¥50.00 变为 ¥55.00，是否继续支付？')
  await tap('再想想', dialogs)
  stop()
  await book('50.00')
  await awaitPage(cashier)
  let trade = ''
  payInWechat.mockImplementationOnce(async ({ path }) => void ([, trade] = /reqsn=(\w+)/.exec(path!)!))
  await confirmPayment('50.00')
  await waitFor(() => expect(trade).toBeTruthy())
  // Moves the payment deadline into the past while the trade is open, so the attempt to complete
  // it is refused and the booking becomes cancelled.
  newBookings()[0].payBefore = Date.now() - 1
  expect(() => endTrade(world, trade, true)).toThrow('交易不存在或已关闭')
  expect(newBookings()[0].status).toBe('4')
  await dialogs().findByText('订单已取消')
  await awaitPage('pagesProperty/venueRent/venueRentApply')
})

test('a booking is free only if the server says that its price is 0', async () => {
  const free = await open('议事小屋')
  // The handler reads this variable at each call, so a new value changes the next answer without
  // another registration.
  let answer: unknown = null
  sandbox.get('/app/communityNewVenueReservation/getOrderAmount', () => answer)
  await openApp(`/pagesProperty/venueRent/venueRentApply?venueId=${free.id}&date=${days[2].date}`)
  await chooseHours()
  await page().findByText('价格获取失败，点击重试')
  // A null price must not pass for 0, or the booking would look free.
  expect(bookButton()).toHaveProperty('disabled', true)
  answer = 0
  await tap('价格获取失败，点击重试')
  const before = newBookings().length
  await book('0.00')
  await enterPayPassword()
  await dialogs().findByText('预约成功')
  // With nothing to pay, the cashier is skipped: the booking is paid at once and the orders page
  // opens.
  expect([newBookings().length, newBookings()[0].status, topPath()]).toEqual([before + 1, '1', 'pages/car/order'])
})

test('if the list of bookings can\'t be loaded, the user reads why they can\'t pay yet', async () => {
  sandbox.get('/app/communityNewVenueReservation/getOrderAmount', () => 40)
  await open('羽毛球馆 2号场')
  await chooseHours()
  await book('40.00')
  await awaitPage(cashier)
  await back()
  await awaitPage(form)
  // The list fails only after the first booking has been made. The app then can't tell what became
  // of it and must show the server's reason instead of booking again.
  sandbox.get('/app/communityNewVenueReservation/getMyReservationQueryPageList', () => {
    throw new Refusal('系统维护中')
  })
  await book('40.00')
  await dialogs().findByText(refusalPattern('系统维护中'))
})

test('the start and the end of a booking are right near closing time and around midnight', async () => {
  // Only the date is faked; real timers keep running.
  vi.useFakeTimers({ toFake: ['Date'] })
  const at = (clock: string) => vi.setSystemTime(`2026-03-05T${clock}`)
  const opening = ref(openingOf({ endTime: '18:00' }))
  const [today, tomorrow] = ['2026-03-05', '2026-03-06']
  const minute = ref(0)
  // Builds a separate form state with its own date, while `opening` and `minute` are shared.
  // Earlier states stay alive and react to later changes of either.
  const begin = (clock: string) => {
    at(clock)
    const date = ref(today)
    return { date, ...effectScope().run(() => useRentHours(opening, { days: ref(nextEightDays()), date, minute }))! }
  }

  const late = begin('17:30:40')
  expect([late.start.value, late.end.value]).toEqual(['17:31', '18:00'])
  // Only 29 minutes are left until 18:00, so the extension falls back to one hour. Confirming
  // still works, but `problem` then reports that the booking is shorter than an hour.
  late.extend()
  late.confirm()
  expect([late.text.value, late.problem()]).toEqual(['03月05日 17:31-18:00', '时长最少一小时'])
  late.date.value = tomorrow
  await nextTick()
  // The new day moves the suggestion to the opening time. The text no longer equals the confirmed
  // one, so the user has to confirm again.
  expect([late.text.value, late.problem()]).toEqual(['', '请选择预约时间'])

  const over = begin('18:00:00')
  expect([over.start.value, over.moveOn(), over.date.value]).toEqual(['', true, tomorrow])
  await nextTick()
  expect(over.start.value).toBe('09:00')

  const waiting = begin('09:59:30')
  waiting.extend()
  waiting.confirm()
  at('10:01:00')
  minute.value++
  await nextTick()
  // The suggestion was 10:00-12:00. At 10:01 it moves on to 10:02, keeps its two hours and stays
  // confirmed.
  expect([waiting.text.value, waiting.problem()]).toEqual(['03月05日 10:02-12:02', undefined])
  // A start chosen by the user resets the length to one hour and no longer moves with the clock,
  // so at 10:03 it lies in the past and can't be confirmed.
  waiting.startAt('10:02')
  waiting.confirm()
  at('10:03:00')
  minute.value++
  await nextTick()
  expect([waiting.text.value, waiting.problem(), waiting.confirm()]).toEqual(['03月05日 10:02-11:02', '开始时间不能早于当前时间', undefined])
  const beside = begin('09:30:00')
  beside.avoidTaken([9, 10, 12])
  beside.confirm()
  // Has no effect, because the hours are already confirmed. The start stays at 11:00, also at
  // 10:40, since the earliest possible start, 10:41, is before it.
  beside.avoidTaken([11])
  at('10:40:00')
  minute.value++
  await nextTick()
  expect(beside.text.value).toBe('03月05日 11:00-12:00')
  vi.setSystemTime('2026-03-06T00:00:10')
  expect([waiting.problem(), waiting.moveOn(), waiting.date.value]).toEqual(['开始时间不能早于当前时间', true, tomorrow])

  opening.value = openingOf({ startTime: '8:00', endTime: '00:00' })
  // Closing at 00:00 means the end of the day. The start is 23:59, and the single minute left ends
  // at 24:00; a minute later no start remains.
  expect(begin('23:58:00').end.value).toBe('24:00')
  expect(begin('23:59:00').start.value).toBe('')
  opening.value = openingOf({ startTime: '18:00', endTime: '01:00' })
  const night = begin('23:19:00')
  night.confirm()
  // Closing at 01:00 lies on the next day, so a full hour fits after 23:20 and the end wraps round
  // to 00:20.
  expect([night.text.value, night.problem()]).toEqual(['03月05日 23:20-00:20', undefined])
  opening.value = openingOf({ type: 'vouchers_pool', startTime: '08:00', endTime: '20:00' })
  // A voucher type ignores the venue's hours, so neither closing at 20:00 nor the late clock
  // matters.
  expect([begin('23:59:00').start.value, begin('23:59:00').end.value]).toEqual(['00:00', '23:59'])
  vi.useRealTimers()
})

test('after a reload, the hours of the form\'s own booking come back, also in the evening, when the court\'s opening hours load late', async () => {
  // An empty venue closes at 18:00, too early for the booking at 19:00. The start can be restored
  // only when the real hours arrive and the watcher runs again.
  const opening = ref(openingOf({}))
  const own = { reservationDate: '2099-03-05', startTime: '19:00', endTime: '21:00' }
  const times = effectScope().run(() => useRentHours(opening, { days: ref([]), date: ref(own.reservationDate), minute: ref(0), held: () => own }))!
  opening.value = openingOf({ startTime: '08:00', endTime: '22:00' })
  await nextTick()
  expect([times.text.value, times.problem()]).toEqual(['03月05日 19:00-21:00', undefined])
})

test('amounts are rounded up to the next cent, but an exact amount such as 0.29 doesn\'t change', () => {
  const off = (faceValue: number) => ({ couponType: 'AMOUNT', faceValue })
  const rate = (discountRate: number) => ({ couponType: 'discount', discountRate })
  // A rate of 8.8 means 88%, so 20 becomes 17.60, and half of 33.33 is 16.665, which rounds up to
  // 16.67. A coupon above the price gives 0, an unreadable price also gives 0, and a zero rate or
  // an unknown coupon type leaves the price alone.
  const cases: [price: unknown, coupon: Parameters<typeof payAmount>[1], due: number][] = [
    [20, rate(8.8), 17.6], [33.33, rate(5), 16.67], [33.331, undefined, 33.34], [0.29, undefined, 0.29], [100, off(120), 0],
    [12.5, off(2.4), 10.1],
    ['x', off(5), 0], [60, rate(0), 60], [60, { couponType: 'gift', faceValue: 5 }, 60],
  ]
  for (const [price, coupon, due] of cases) expect(payAmount(price, coupon)).toBe(due)
})
