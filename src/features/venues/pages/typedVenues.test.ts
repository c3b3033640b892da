/*
 * Tests booking of activity rooms, catering venues and gym cards from the first choice to the
 * payment, with coupons, packages, clashes with other users and lost or late answers. The tests
 * work on the sandbox's shared list of reservations: they add bookings of other people, make the
 * page load again by hiding and showing the app, and then compare what the page and the list say.
 * Tests near the end call the functions for hours, packages, rooms and card lengths directly, some
 * of them with a fixed clock.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import dayjs from 'dayjs'
import { beforeAll, expect, test, vi } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import { lifecycle } from '@/platform/lifecycle'
import { back } from '@/platform/pages'
import { wait } from '@/platform/timers'
import { venueReservationsOf } from '~/sandbox/features/venues/venueReservations'
import { venues, venuesOf } from '~/sandbox/features/venues/venues'
import { couponsOf } from '~/sandbox/ground/coupons'
import { endTrade } from '~/sandbox/ground/payments'
import { Refusal } from '~/sandbox/http'
import { toClock } from '@/utils/clock'
import { confirmPayment, dialogs, enterPayPassword, openApp, page, awaitPage, setTimeOfDay, signIn, tap } from '~/test/app'
import { delayAnswers, goOfflineAfter, loseAnswers, refusalPattern, rewriteAnswers, sandbox } from '~/test/sandbox'
import { payInWechat } from '~/test/wechat'
import { overlapsTaken, findFreeStart } from '../hourUsage'
import { normalizeSlotLabel, packagesOn, packageTakenState, roomsOf, takenSlots } from '../offers'
import { firstStart, lastStart, readOpening } from '../openingHours'
import { nextEightDays } from '../useEightDays'
import { handOverVenue, listedIdOf, venueIdOf } from '../venues'
import { checkActivityTime, resolveActivityTimeRange } from './activity/ActivityBooking/activityTime'
import { useActivityTime } from './activity/ActivityBooking/useActivityTime'
import { cateringSlots } from './catering/CateringVenues/cateringSlots'
import { cardDays } from './fitness/FitnessBooking/cardDays'

const { world } = sandbox
const reservations = venueReservationsOf(world)
/**
 * The records that the tests add by hand have ids up to 2999, so they don't count here. The newest
 * booking comes first.
 */
const made = () => reservations.filter(({ id }) => Number(id) > 3200)
const cashier = 'pagesSub/pay/paymentAllinpayCashier'
const result = 'pagesProperty/venueRent/reservationResult'
const today = dayjs().format('YYYY-MM-DD')
const isHoliday = ({ date }: { date: string }) => [0, 6].includes(dayjs(date).day())
/**
 * `index &&` skips today, whose hours may be over by the time the tests run. The other seven days
 * always include a working day and a day of the weekend.
 */
const { date, day: workday } = nextEightDays().find((day, index) => index && !isHoliday(day))!
const { day: holiday } = nextEightDays().find((day, index) => index && isHoliday(day))!

const pages = { A: 'activityVenue/activityVenueApply', B: 'cateringVenue/cateringVenueApply', C: 'fitnessVenue/fitnessVenueApply' }
/**
 * Waits for the venue's heading, but not for its price or rooms, which may still be loading.
 */
async function open(name: string, day = date) {
  const { id, kind } = venuesOf(world).find(venue => venue.name === name)!
  await openApp(`/pagesProperty/venueRent/${pages[kind]}?venueId=${id}&communityId=101&date=${day}`)
  await page().findByRole('heading', { name })
}

const button = () => page().getByRole('button', { name: '立即预约' })
/**
 * Waits until the price is shown and the button works. The amount may be any part of the bar's
 * text, so '0.00' also fits 130.00.
 */
async function book(amount: string) {
  await waitFor(() => {
    expect(document.querySelector('.page.top .total-bar')!.textContent).toContain(amount)
    expect(button()).toHaveProperty('disabled', false)
  })
  fireEvent.click(button())
  // The second click checks that a double tap doesn't lead to two bookings.
  fireEvent.click(button())
}

beforeAll(async () => {
  await openApp()
  await signIn()
})

test('the server calculates the price of an activity room for each choice and coupon, and only the last choice is paid', async () => {
  // The coupon takes 20 off from a price of 100, so it fits two hours at 120.00 but not the
  // package at 88.00.
  const coupon = {
    ...couponsOf(world)[0], id: '591', couponName: '聚会立减券', couponType: 'amount', faceValue: 20, minAmount: 100, useScope: '4',
    used: false,
  }
  couponsOf(world).push(Object.assign(coupon, { expireTime: Date.parse('2031-05-06T12:00:00+08:00') }))
  const old = { ...reservations[0], status: '1', payStatus: '1', reservationType: 'A' as const, newVenueName: '邻里会客厅' }
  // Two older unpaid bookings, one for a day last week and one with the amount 0. The page must
  // not take either of them for the booking that is made below.
  reservations.push(
    { ...old, id: '2996', reservationDate: dayjs().subtract(7, 'day').format('YYYY-MM-DD') }, { ...old, id: '2997', amount: 0 },
  )
  await open('邻里会客厅')
  await tap('加一小时')
  await page().findByText('120.00元')
  await tap('请选择优惠券')
  await page().findByText('2031-05-06')
  await tap('聚会立减券')
  await page().findByText('100.00元')
  await tap(/工作日茶话会/)
  await page().findByText('88.00元')
  // The package is below the coupon's minimum, so the coupon is no longer selected.
  await page().findByText('请选择优惠券')
  await tap('加一小时')
  await dialogs().findByText('已选择套餐，时长按套餐计算')
  // The package is for working days, so on the weekend the price goes back to two hours, now at
  // 160.00.
  await tap(holiday)
  await page().findByText('160.00元')
  await tap(workday)
  await page().findByText('120.00元')
  await tap('请选择优惠券')
  await tap('聚会立减券')
  // In the server's list, `amount` may be the full price without the coupon, and `realMoney` may be 0.
  const stop = rewriteAnswers(
    '/getMyReservationQueryPageAllList', row => row.status === '1' ? { ...row, amount: row.amount && 120, realMoney: 0 } : row,
  )
  await book('100.00')
  await awaitPage(cashier)
  stop()
  await back()
  await dialogs().findByText('已取消支付')
  await awaitPage(`pagesProperty/venueRent/${pages.A}`)
  // The hours are held by the user's own unpaid booking, which must not count as a clash.
  expect(page().queryByText(/^所选时段已有预约/)).toBeNull()
  // Three hours cost 180.00, or 160.00 with the coupon.
  await tap('加一小时')
  await page().findByText('160.00元')
  await tap('已选')
  await tap('不使用优惠券')
  await page().findByText('180.00元')
  await tap('请选择优惠券')
  await tap('聚会立减券')
  const stopRewriting = rewriteAnswers('/getMyReservationQueryPageAllList', row => ({ ...row, payTimeOutCountDown: 890 }))
  await book('160.00')
  await awaitPage(cashier)
  await page().findByText('支付剩余时间')
  page().getByText(/^00:14:\d\d$/)
  stopRewriting()
  await confirmPayment('160.00')
  await awaitPage(result)
  await page().findAllByText(/^邻里会客厅/)
  // The new booking replaces the unpaid one: the one until 11:00 has been cancelled with status 4,
  // and the one until 12:00 is paid.
  expect(made()).toMatchObject([
    { status: '2', amount: 160, reservationType: 'A', detailName: '望江厅', startTime: '09:00', endTime: '12:00', reservationDate: date },
    { status: '4', endTime: '11:00' },
  ])
  expect(coupon.used).toBe(true)
  await page().findByRole('heading', { name: '预约待使用' })
  // A toast would hide the sign of success.
  expect(dialogs().queryByText('支付成功')).toBeNull()
})

test('a coupon that was used on another phone is removed with the reason, when the price changes or when the user books', async () => {
  const coupon = {
    ...couponsOf(world)[0], id: '592', couponName: '散席立减券', couponType: 'amount', faceValue: 20, minAmount: 0, useScope: '4', used: false,
  }
  couponsOf(world).push(coupon)
  await open('邻里会客厅')
  // The price is asked for again after the first action, and the booking is sent by the second;
  // either request can reveal that the coupon is gone.
  for (const action of [() => tap('加一小时'), () => tap('立即预约')]) {
    coupon.used = false
    await tap('请选择优惠券')
    await tap('散席立减券')
    await page().findByText('已选')
    await waitFor(() => expect(page().getByRole('button', { name: '立即预约' })).toHaveProperty('disabled', false))
    // The coupon is used up after the page has accepted it, so the page still shows it as chosen.
    coupon.used = true
    await action()
    await dialogs().findByText('优惠券不可用，请重新选择')
    await page().findByText('请选择优惠券')
    // The extra hour from the first round is kept, so both rounds end at the price of two hours
    // without a coupon.
    await page().findByText('120.00元')
  }
})

test('on a slow network, a venue can be booked only when its rooms have loaded', async () => {
  const { id, name } = venuesOf(world).find(({ name }) => name === '小剧场')!
  // The page gets the name at once but no rooms, so the heading shows before the venue's details
  // have come.
  handOverVenue('A', { id, name } as object)
  const letThrough = delayAnswers(`/communityNewVenueActivity/${id}`)
  await open('小剧场')
  // The search has to fail: for 600 ms no price may appear while the details are held back.
  await expect(page().findByText(/\d元$/, {}, { timeout: 600 })).rejects.toThrow()
  expect(button()).toHaveProperty('disabled', true)
  letThrough()
  const stop = rewriteAnswers('/getMyReservationQueryPageAllList', row =>
    // The list may show another order number than the server returned for the new booking.
    row.newVenueName === name ? { ...row, amount: '150.00', orderId: `HD${row.id}` } : row)
  await book('130.00')
  // The list asks for more than the user has read, so the user must agree before the cashier
  // opens.
  await dialogs().findByText('应付金额已由 ¥130.00 变为 ¥150.00，是否继续支付？')
  await tap('继续支付', dialogs)
  await awaitPage(cashier)
  await page().findByRole('button', { name: /^确认支付 ¥150\.00/ })
  stop()
  expect(made()[0]).toMatchObject({ newVenueName: name, detailName: '主舞台' })
})

test('a hall suggests the first free hours, but keeps the hours of the user\'s own booking, even if its answer got lost', async () => {
  // Takes the last of the eight days, away from the bookings that other tests make on the first
  // working day.
  const [{ date: day }] = nextEightDays().slice(-1)
  const { id: newVenueId } = venuesOf(world).find(({ name }) => name === '小剧场')!
  const other = {
    ...reservations[0], userId: '2', status: '2', reservationType: 'A' as const, newVenueId, detailId: '31', reservationDate: day,
  }
  const neighbours = { ...other, id: '2993', startTime: '10:00', endTime: '11:00' }
  reservations.push(neighbours)
  await open('小剧场', day)
  await page().findByText('11:00')
  const before = made().length
  // The booking reaches the server, but the network is gone before the answer, so the app can't
  // tell whether it was made.
  const repairNetwork = goOfflineAfter('/communityNewVenueActivityReservation/add')
  await book('0.00')
  await dialogs().findByText(/^网络异常/)
  repairNetwork()
  // The hour before is free again, so a new suggestion could move to an earlier start. The page
  // must keep 11:00, where the user's booking is.
  neighbours.status = '4'
  reservations.push({ ...other, id: '2994', startTime: '21:00', endTime: '22:00' })
  // Hiding and showing the app makes the page load the taken hours again. The booking at 21:00
  // then shows that the new hours have arrived.
  lifecycle.emit('hide')
  lifecycle.emit('show')
  await waitFor(() => expect(page().getByText('21').closest('li')!.className).toContain('used'))
  await book('0.00')
  await tap('是的', dialogs)
  await awaitPage(cashier)
  // The second attempt goes on with the booking whose answer got lost, so there is still one new
  // record.
  expect(made().length).toBe(before + 1)
  expect(made()[0]).toMatchObject({ newVenueName: '小剧场', startTime: '11:00', status: '1' })
})

test('if somebody else has just booked a private kitchen, the user reads a message, and the next free package is selected', async () => {
  await open('私享厨房·望江间')
  await page().findByText('288.00元')
  const { id: newVenueId } = venuesOf(world).find(({ name }) => name === '私享厨房·望江间')!
  const other = {
    ...reservations[0], id: '2999', userId: '2', reservationType: 'B' as const, newVenueId, detailId: '', reservationDate: date,
    startTime: '11:00', endTime: '14:00',
  }
  // Added after the page has loaded, so the page still offers lunch and the clash comes to light
  // when the booking is sent.
  reservations.push(other)
  const before = made().length
  await book('288.00')
  await dialogs().findByText(refusalPattern('手慢了，该时段刚刚被预约，请选择其他时间'))
  // The selection moves from lunch at 288.00 to the next package at 388.00, and the user isn't
  // booked into it without a new tap.
  await page().findByText('388.00元')
  await tap('午市')
  await dialogs().findByText('该预约类型已被预约')
  expect(made().length).toBe(before)
  other.status = '4'
  lifecycle.emit('hide')
  lifecycle.emit('show')
  await waitFor(() => expect(page().getByText(/^午市/).closest('button')!.textContent).toContain('可预约'))
  page().getByRole('radio', { name: /^晚市/, checked: true }) // The user may have read this, so the page doesn't go back to the first package.
})

test('a kitchen\'s booking keeps the suggested session if the user adds a coupon, even if the server refuses that once', async () => {
  couponsOf(world).push({
    ...couponsOf(world)[0], id: '593', couponName: '烘焙立减券', couponType: 'amount', faceValue: 20, minAmount: 0, useScope: '4', used: false,
  })
  await open('亲子烘焙间')
  await book('128.00')
  await awaitPage(cashier)
  await back()
  await tap('请选择优惠券')
  await tap('烘焙立减券')
  // The handler puts the usual ones back before it refuses, so this refusal happens once.
  sandbox.post('/app/communityNewVenueCateringReservation/add', () => {
    venues(sandbox) // The sandbox accepts bookings again.
    throw new Refusal('系统繁忙')
  })
  await book('108.00')
  await dialogs().findByText(/^系统繁忙/)
  // The user's own unpaid booking holds the morning session, yet it must stay selected when the
  // user comes back from the cashier.
  for (let orders = 0; orders < 2; orders++) {
    await page().findByRole('radio', { name: /^上午场/, checked: true })
    await book('108.00')
    await awaitPage(cashier)
    await back()
  }
  // The latest booking waits for payment, and the one before it has been cancelled in its favour.
  expect(made().slice(0, 2).map(({ startTime, status }) => [startTime, status])).toEqual([['09:00', '1'], ['09:00', '4']])
})

test('a user can change an unpaid lunch to the whole day, unless somebody else has booked the evening', async () => {
  const { date: reservationDate } = nextEightDays().find((day, index) => index && isHoliday(day))!
  await open('私享厨房·望江间', reservationDate)
  await tap('午市')
  await book('288.00')
  await awaitPage(cashier)
  await back()
  const [lunch] = made()
  // A copy of the lunch with another user and its own numbers, so it counts as somebody else's
  // paid booking.
  const evening = { ...lunch, id: '2998', orderId: '2998', userId: '2', status: '2', startTime: '17:00', endTime: '21:00' }
  reservations.push(evening)
  lifecycle.emit('hide')
  lifecycle.emit('show')
  // Looks the package up at each call, since the page may draw it again after loading.
  const wholeDay = () => page().getByRole('radio', { name: /^假日全天/ }).textContent
  // The whole day covers lunch and evening. The user's own lunch doesn't block it, but the other
  // user's evening does.
  await waitFor(() => expect(wholeDay()).toContain('已预约'))
  evening.status = '4'
  lifecycle.emit('hide')
  lifecycle.emit('show')
  await waitFor(() => expect(wholeDay()).toContain('可预约'))
  await tap('假日全天')
  await book('688.00')
  await awaitPage(cashier)
  // The whole day starts at 10:00, and the lunch that it replaces is cancelled.
  expect([made()[0].startTime, lunch.status]).toEqual(['10:00', '4'])
})

test('a free booking is sent with the time that the user has confirmed, though the page has selected another time meanwhile', async () => {
  const [{ date: day }] = nextEightDays().slice(-1)
  // With a price of 0 there is no cashier; the user confirms the booking with the payment password
  // instead.
  const stop = rewriteAnswers('/communityNewVenueCateringReservation/getOrderAmount', () => 0)
  await open('亲子烘焙间', day)
  const before = made().length
  await book('0.00')
  await page().findByLabelText('数字键盘')
  const { id: newVenueId } = venuesOf(world).find(({ name }) => name === '亲子烘焙间')!
  // Covers the session that the user is confirming, and it is added while the keypad is open. The
  // page then moves on to the session at 13:30.
  const taken = { reservationDate: day, startTime: '09:00', endTime: '12:00' }
  reservations.push({ ...reservations[0], id: '2995', userId: '2', status: '2', reservationType: 'B', newVenueId, detailId: '', ...taken })
  lifecycle.emit('hide')
  lifecycle.emit('show')
  await page().findByText('预约时间：13:30 - 17:30')
  await enterPayPassword()
  // The refusal shows that 09:00 was sent. Had the page sent its new selection, the free session
  // at 13:30 would have been booked by surprise.
  await dialogs().findByText(refusalPattern('手慢了，该时段刚刚被预约，请选择其他时间'))
  expect(made().length).toBe(before)
  stop()
})

test('a courtyard that is booked as a whole shows on which days it is taken', async () => {
  const { id: newVenueId } = venuesOf(world).find(({ name }) => name === '桂花小院')!
  reservations.push({
    ...reservations[0], id: '2998', userId: '', status: '2', reservationType: 'B', newVenueId, reservationDate: date, startTime: '11:00',
    endTime: '21:00',
  })
  await open('桂花小院')
  await page().findByText('当日已被预约，请选择其他日期')
  // Both answers get lost, the first one and that of another try, so the page is left with what it
  // knew before.
  const lost = loseAnswers('/getTimeSlotsStatus', 2)
  lifecycle.emit('hide')
  lifecycle.emit('show')
  await lost
  // Gives the page time to react to the lost answers, so that a wrong change would show below.
  await wait(100)
  page().getByText('当日已被预约，请选择其他日期') // The new answer was lost, so the day still counts as taken.
  await openApp('/pagesProperty/venueRent/cateringVenue/cateringVenueList?type=kitchen')
  await tap(dayjs(date).format('MM.DD'))
  // The list must agree with the detail page and mark the same hours as booked.
  await waitFor(() => expect(page().getByRole('radio', { name: /桂花小院/ }).textContent).toMatch(/11:00 - 21:00\s*已预约/))
})

test('a supper that ends after midnight can be booked for today', async () => {
  await open('私享厨房·望江间', today)
  await tap(/^夜宵/)
  await book('168.00')
  await awaitPage(cashier)
  // The booking belongs to the day on which the supper begins, although its end at 01:00 is on the
  // next day.
  expect(made()[0]).toMatchObject({ reservationDate: today, startTime: '21:00', endTime: '01:00' })
})

test('the end of a booking until midnight is sent as 00:00', async () => {
  await open('云庭自习室')
  const more = await page().findByText('加一小时')
  // The page starts with one hour, so 23 more make a full day.
  for (let hour = 1; hour < 24; hour++) fireEvent.click(more)
  await page().findByText('24:00')
  await book('')
  await awaitPage(cashier)
  // The user reads 24:00, but the server gets 00:00.
  expect(made()[0]).toMatchObject({ startTime: '00:00', endTime: '00:00' })
})

test('a gym card is valid from today; if the user paid it in a payment app, the page says so when it opens again', async () => {
  await open('云庭健身房')
  // Today is the first of the card's 30 days, so the last one is 29 days from now.
  const last = dayjs().add(29, 'day').format('YYYY-MM-DD')
  const tomorrow = dayjs().add(1, 'day')
  // Moves just the date to tomorrow, while timers go on running, so the open page can notice the
  // new day. Afterwards it has to return to today's date before the card is bought.
  vi.useFakeTimers({ now: tomorrow.valueOf(), toFake: ['Date'] })
  await page().findAllByText(tomorrow.format('YYYY-MM-DD'))
  vi.useRealTimers()
  await page().findAllByText(today)
  await tap('月卡')
  // The card is booked, but the app doesn't hear of it. The user agrees to go on with that
  // booking, and the check at the end finds a single card.
  loseAnswers('/communityNewVenueFitnessReservation/add', 1)
  await book('99.00')
  await tap('是的', dialogs)
  await awaitPage(cashier)
  let trade = ''
  // Keeps the trade number and returns without a result, so that the test can complete the payment
  // outside the app.
  payInWechat.mockImplementationOnce(async ({ path }) => void ([, trade] = /reqsn=(\w+)/.exec(path!)!))
  await confirmPayment('99.00')
  await waitFor(() => expect(trade).toBeTruthy())
  endTrade(world, trade, true)
  await wait(400) // The server's list shows the change only after a moment.
  await openApp(`/pagesProperty/venueRent/${pages.C}?venueId=1`)
  await dialogs().findByText('上一笔 ¥99.00 已支付成功')
  await tap('去查看', dialogs)
  await awaitPage(result)
  await page().findByRole('heading', { name: '预约使用中' })
  // The dates come from the day of the purchase: the card starts today and ends 29 days later.
  expect(made().filter(({ reservationType }) => reservationType === 'C'))
    .toMatchObject([{ reservationDate: today, reservationEndDate: last, status: '2' }])
})

test('once a gym has closed, it sells no more cards for today, also on a page that was open before', async () => {
  setTimeOfDay('22:50')
  // The page is opened while the gym is still open and shows a price for today. It has to check
  // the time again when the user taps.
  await open('云庭健身房')
  await page().findAllByText('25.00元')
  setTimeOfDay('23:05')
  await tap('立即预约')
  await dialogs().findByText('今日已过开放时间，请明天再预约')
  expect(made()).toEqual([])
  // A pass for several days can still be bought after closing time.
  await tap('七日体验')
  await book('59.00')
  await awaitPage(cashier)
})

test('a gym card that was paid while the user was on another page isn\'t sold again', async () => {
  await open('云庭健身房')
  await tap('季卡')
  await book('268.00')
  await awaitPage(cashier)
  await back()
  const [card] = made()
  const countBefore = made().length
  // The card is paid on the server's side, while the page that the user went back to still knows
  // it as unpaid.
  Object.assign(card, { status: '2', payStatus: '3' })
  // Twenty other cards go before the paid one, so it isn't among the first rows of the list. Their
  // ids start at 2700, so `made` leaves them out.
  const others = Array.from({ length: 20 }, (_, index) => ({ ...card, id: `${2700 + index}`, orderId: `${2700 + index}`, status: '5' }))
  // The old records are spread into the arguments before `splice` empties the array, so none get
  // lost, and the array stays the same object.
  reservations.splice(0, reservations.length, ...others, ...reservations)
  await tap('立即预约')
  await awaitPage(result)
  // The tap leads to the paid card and makes no new booking.
  expect([made().length, made()[0]]).toEqual([countBefore, card])
})

test('a user who has left a week at the gym unpaid pays what they read for a month, though the list shows the new card late', async () => {
  await open('云庭健身房')
  await tap('七日体验')
  await book('59.00')
  await awaitPage(cashier)
  await wait(400) // The server's list shows the change only after a moment.
  await open('云庭健身房')
  // The user leaves the unpaid week as it is and asks for another booking, so both stay unpaid in
  // the end.
  await tap('再约一个', dialogs)
  await tap('月卡')
  await book('99.00')
  await awaitPage(cashier)
  // For a moment the list knows just the week at 59.00, so the cashier must not take its amount
  // for the new card.
  page().getByRole('button', { name: '确认支付 ¥99.00' })
  expect(made().slice(0, 2)).toMatchObject([{ status: '1', amount: 99 }, { status: '1', amount: 59 }])
})

test('a booking is free only if the server says that its price is 0, and without a price the user can\'t book', async () => {
  // The handler reads this variable at each request: null stands for a missing price, and 0 for a
  // free booking.
  let answer: unknown = null
  sandbox.get('/app/communityNewVenueActivityReservation/getOrderAmount', () => answer)
  await open('居民议事厅')
  await page().findByText('价格获取失败，点击重试')
  expect(button()).toHaveProperty('disabled', true)
  answer = 0
  await tap('价格获取失败，点击重试')
  const before = made().length
  await book('0.00')
  await page().findByLabelText('数字键盘')
  // Closing the keypad counts as cancelling, and nothing may have been booked by then.
  fireEvent.click(document.querySelector('.page.top .van-popup__close-icon')!)
  await dialogs().findByText('已取消支付')
  await waitFor(() => expect(page().queryByLabelText('数字键盘')).toBeNull())
  expect(made().length).toBe(before)
  await book('0.00')
  await enterPayPassword()
  await awaitPage(result)
  // After the password, the free booking counts as paid at once.
  expect(made()[0]).toMatchObject({ newVenueName: '居民议事厅', status: '2', amount: 0 })
})

test('a package for holidays stays chosen if the user looks into another app and the kind of the day is lost then', async () => {
  await open('邻里会客厅')
  await tap(holiday)
  await tap(/周末生日会/)
  await page().findByText('228.00元')
  // The answer about the kind of day gets lost when the app comes back. Without it the page can't
  // tell that the package still fits, but it must not drop the user's choice.
  const lost = loseAnswers('/calendar/getInfoBydate', 1)
  lifecycle.emit('hide')
  lifecycle.emit('show')
  await lost
  // Long enough for a wrong reaction to the lost answer to show in the price.
  await wait(500)
  page().getByText('228.00元')
})

test('until the server answers, the page shows no price and doesn\'t say that there are no coupons, and the user can\'t book', async () => {
  // Neither promise ever settles, so the page stays in the state before the answers.
  for (const path of ['/app/calendar/getInfoBydate', '/app/coupon/my/availableCount']) sandbox.get(path, () => new Promise(() => {}))
  for (const name of ['私享厨房·望江间', '邻里会客厅']) {
    await open(name)
    expect(button()).toHaveProperty('disabled', true)
    // A price of 0.00 or a text that there are no coupons would be a statement that the server
    // hasn't made.
    for (const text of [/0\.00元/, /^暂无可用/]) expect(page().queryByText(text)).toBeNull()
  }
})

test('after a lost answer, the right packages for the kind of day and the taken times appear by themselves', async () => {
  let status = 1
  // The handler reads `status` at each request, so the change below counts for the next day that
  // the user taps. With 2 the day has the packages for holidays.
  sandbox.get('/app/calendar/getInfoBydate', () => ({ status }))
  await openApp('/pagesProperty/venueRent/cateringVenue/cateringVenueList?type=kitchen')
  await page().findByRole('radio', { name: /私享厨房·望江间/ })
  status = 2
  // In the evening, today's packages are over, so the test needs another day.
  const lost = loseAnswers('/calendar/getInfoBydate', 1)
  await tap(dayjs(date).format('MM.DD'))
  await lost
  // The user does nothing after the lost answer, so the package can appear just because the page
  // asks again.
  await page().findByText('假日全天')

  const { id: newVenueId } = venuesOf(world).find(({ name }) => name === '桂花小院')!
  reservations.push({
    ...reservations[0], id: '2997', userId: '', status: '2', reservationType: 'B', newVenueId, reservationDate: date, startTime: '11:00',
    endTime: '21:00',
  })
  // Two answers in a row get lost, and the page must still learn that the day is taken.
  loseAnswers('/getTimeSlotsStatus', 2)
  await open('桂花小院')
  await page().findByText('当日已被预约，请选择其他日期')
})

test('the hall suggests free hours once for each room and package, and keeps hours that the user has chosen or booked', async () => {
  const [takenByOthers, heldStart, packageHours] = [ref<number[] | undefined>([9]), ref<string>(), ref<number>()]
  const [roomId, minute] = [ref('31'), ref(0)]
  // The scope owns the watchers that a component would otherwise own. Each call makes a new
  // instance, but all of them read the same refs.
  const open = () => effectScope().run(() => useActivityTime(
    ref({ open: 9 * 60, close: 21 * 60 }),
    { date: ref('2099-03-05'), roomId, minute, takenByOthers, heldStart },
    () => packageHours.value,
  ))!
  const [suggested, chosen] = [open(), open()]
  // Adding an hour counts as the user's own choice, so later suggestions must leave this instance
  // alone.
  chosen.extend()
  // The changes add up from row to row. The new room and the package of 4 hours each bring one new
  // suggestion, while other taken hours alone change nothing. A start that has passed does move:
  // the chosen one goes to the next minute, 10:31, and the suggested one from 11:00 to 12:00, as
  // hour 11 is taken.
  const steps: [change: () => unknown, suggested: string, chosen: string][] = [
    [() => (takenByOthers.value = undefined), '10:00', '10:00'],
    [() => (takenByOthers.value = [10]), '10:00', '10:00'],
    [() => (roomId.value = '32') && (takenByOthers.value = [10]), '09:00', '10:00'],
    [() => (packageHours.value = 4), '11:00', '10:00'],
    [() => (takenByOthers.value = [9, 11]), '11:00', '10:00'],
    [() => vi.useFakeTimers({ now: dayjs('2099-03-05 10:30').valueOf(), toFake: ['Date'] }) && minute.value++, '11:00', '10:31'],
    [() => vi.setSystemTime(dayjs('2099-03-05 11:10').valueOf()) && minute.value++, '12:00', '11:11'],
    [() => (heldStart.value = '13:00') && (packageHours.value = undefined), '12:00', '11:11'],
    [() => ([heldStart.value, takenByOthers.value] = [undefined, [12]]), '12:00', '11:11'],
  ]
  for (const [change, ...starts] of steps) {
    change()
    // The watchers run after the change and not during it, so the starts are right just after this
    // tick.
    await nextTick()
    expect([suggested, chosen].map(({ start }) => start.value)).toEqual(starts)
  }
  ;[heldStart.value, takenByOthers.value] = ['13:00', [9, 11]]
  // A new instance begins at the hour that the user's own booking holds, not at the first free
  // one.
  expect(open().start.value).toBe('13:00')
  packageHours.value = 9 // doesn't fit at 13:00
  // Nine hours from 13:00 would end at 22:00, after the close at 21:00. From 12:00 they end
  // exactly at 21:00.
  expect(open().start.value).toBe('12:00')
})

test('the hours of an activity must be in the future and within the opening hours', () => {
  const opening = { open: 9 * 60, close: 21 * 60 }
  const day = '2099-03-05'
  // Hours that the user adds may run past the close and are cut short, as with 3 hours from 20:30.
  // A package must fit in full, so even 1 hour from 20:30 is refused.
  const cases: [start: string, hours: number, byPackage: boolean, problem?: string][] = [
    ['', 1, false, '今日已过开放时间，请选择其他日期'],
    ['08:30', 1, false, '开始时间需在开放时间 09:00-21:00 内'],
    ['21:00', 1, false, '开始时间需早于开放截止时间 21:00'],
    ['19:30', 2, false, '结束时间需在开放时间 09:00-21:00 内'],
    ['19:30', 1, false],
    ['20:30', 3, false],
    ['20:30', 1, true, '结束时间需在开放时间 09:00-21:00 内'],
  ]
  for (const [start, hours, byPackage, problem] of cases) expect(checkActivityTime(opening, day, { start, hours, byPackage })).toBe(problem)
  // 20:30 is minute 1230. Three hours would end at 1410, so the end is cut to the close at 1260.
  expect(
    resolveActivityTimeRange(opening, { start: '20:30', hours: 3, byPackage: false }),
  ).toEqual({ from: 1230, to: 1260, isTailShort: true })
  expect(checkActivityTime(opening, '2020-03-05', { start: '10:00', hours: 1, byPackage: false })).toBe('开始时间不能早于当前时间')

  // Three hours need 9 and 12 to stay outside, so they start at 13:00. In the last row no two free
  // hours follow each other, and the start falls back to the opening time.
  const suggestions: [hours: number, taken: number[], start: string][] = [
    [1, [], '09:00'], [1, [9], '10:00'], [3, [9, 12], '13:00'], [2, [9, 11, 13, 15, 17, 19], '09:00'],
  ]
  for (const [hours, taken, start] of suggestions) expect(findFreeStart(opening, day, hours, taken)).toBe(start)

  vi.useFakeTimers({ now: dayjs(`${day} 12:00:10`).valueOf(), toFake: ['Date'] })
  // At ten seconds past 12:00 that minute has already begun, so the first start is 12:01. If hour
  // 12 is taken, it is 13:00.
  expect([[9, 11], [12]].map(taken => findFreeStart(opening, day, 1, taken))).toEqual(['12:01', '13:00'])
  // A close that is earlier than the open belongs to the next day. The last start is still 23:59,
  // so that a booking begins on the chosen day.
  const late = readOpening({ startTime: '18:00', endTime: '01:00' }, '21:00')
  expect([firstStart(late, day), lastStart(late), toClock(late.close)]).toEqual(['18:00', '23:59', '01:00'])
  // Two hours from 23:00 end exactly at the close, which is allowed; a third hour isn't.
  expect(checkActivityTime(late, day, { start: '23:00', hours: 2, byPackage: true })).toBeUndefined()
  expect(checkActivityTime(late, day, { start: '23:00', hours: 3, byPackage: true })).toBe('结束时间需在开放时间 18:00-01:00 内')
  expect(findFreeStart(late, day, 1, [18, 19, 20, 21, 22, 23])).toBe('18:00')
  // An end before the start counts as the next day, so 22:30 to 00:30 touches hour 23 but not hour
  // 20.
  expect([overlapsTaken([23], '22:30', '00:30'), overlapsTaken([20], '22:30', '00:30')]).toEqual([true, false])
})

test('rooms, packages and taken times are read, whichever names the server uses for them', () => {
  const ids = { newVenueId: '2', venueId: '3' }
  // For a rented venue its own `id` goes first and `venueId` second, while the other kind takes
  // `newVenueId`.
  expect([
    listedIdOf('A', ids), listedIdOf('rent', ids), venueIdOf(ids), listedIdOf('rent', { id: '1', ...ids }),
  ]).toEqual(['2', '3', '2', '1'])

  const noon = { name: '午市', startTime: '9:0', endTime: '12:00:00' }
  // A mark fits a package by its hours, also in short form or with full-width signs, or by its
  // name. The same start with another end isn't enough.
  const labels: [label: string, taken: boolean][] = [['09-12', true], ['09：00 — 12:00', true], [' 午市', true], ['09:00-13:00', false]]
  for (const [hour, taken] of labels) expect(packageTakenState(noon, takenSlots([{ hour, used: '1' }]))).toBe(taken)
  expect(normalizeSlotLabel('AM 9：00－10:00')).toBe('am9:00-10:00')

  const packages = [{ id: '1' }, { id: '2', priceRule: '2' }, { id: '3', priceRule: '3' }]
  // A package without a rule is offered on each kind of day, rule 2 on kind 2, and rule 3 on kinds
  // 1 and 3.
  expect([1, 2, 3].map(day => packagesOn(packages, day as 1).map(({ id }) => id))).toEqual([['1', '3'], ['1', '2'], ['1', '3']])
  // An empty `detailList` means that there are no rooms; `roomList` isn't used instead.
  expect(roomsOf({ detailList: [], roomList: [{ id: '1' }] })).toEqual([])
  // A room without an id is left out. A missing name is made from the place in the original list,
  // so the third entry becomes 子房间3 although it is the second one kept.
  expect(
    roomsOf({ roomList: [{ roomId: '7', roomName: '东厅' }, { name: '无号' }, { id: '9' }] }),
  ).toEqual([{ id: '7', name: '东厅' }, { id: '9', name: '子房间3' }])

  const usedTimeList = [
    { hour: '节假日 10:00-12:00', used: '1' }, { hour: '工作日 14:00-16:00' }, { hour: '18:00-20:00' }, { hour: '晚间' }, { hour: '包厢A-1' },
  ]
  const offered = (day: 1 | 2, date: string, more = {}) => cateringSlots({ usedTimeList, ...more }, day, date).map(({ label }) => label)
  // On a day of kind 2 the slot for working days is dropped. Labels without a time stay, also
  // 包厢A-1, whose hyphen doesn't make it a range.
  expect(offered(2, '2099-03-05')).toEqual(['节假日 10:00-12:00', '18:00-20:00', '晚间', '包厢A-1'])
  // If there are packages, they are offered instead of the list of times.
  expect(cateringSlots({ usedTimeList, packageList: [noon] }, 1, '2099-03-05')).toEqual([{ label: '午市', taken: false }])
  vi.useFakeTimers({ now: dayjs('2099-03-05 16:00').valueOf(), toFake: ['Date'] })
  // At 16:00 the slot from 14:00 to 16:00 is over. The one for holidays is missing because of the
  // kind of day.
  expect(offered(1, '2099-03-05')).toEqual(['18:00-20:00', '晚间', '包厢A-1'])
  // Lunch ended at 12:00. An end at 24:00 is still ahead, and 01:00 after a start at 20:00 counts
  // as the next day.
  expect(
    offered(1, '2099-03-05', { packages: [noon, { name: '晚市', endTime: '24:00' }, { name: '夜宵', startTime: '20:00', endTime: '01:00' }] }),
  ).toEqual(['晚市', '夜宵'])
  vi.useRealTimers()

  // The name decides before `days`, so a 季卡 has 90 days even if the record says 7, and 次卡 wins
  // over 年卡. Without a known name `days` counts, and 0 or a missing value gives 1.
  const cards: [object, number][] = [
    [{ name: '次卡/年卡' }, 1], [{ name: '季卡', days: 7 }, 90], [{ name: '体验', days: 7 }, 7], [{ days: 0 }, 1], [{ name: null }, 1],
  ]
  for (const [card, days] of cards) expect(cardDays(card)).toBe(days)
})
