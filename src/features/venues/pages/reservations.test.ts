/*
 * Follows reservations through their detail, cancel and order pages: paying, opening the door,
 * cancelling, refunds, and what happens when answers are late, lost or out of date. The tests
 * share the sandbox's list of reservations, change its records to play the server or a second
 * phone, and compare the page with the record afterwards. Where the app reads a list that lags
 * behind, a test waits before it goes on. The last test checks the functions that read a record's
 * status, time and QR code without opening a page.
 */
import { fireEvent, waitFor, within } from '@testing-library/dom'
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { back } from '@/platform/pages'
import { setStorage } from '@/platform/storage'
import { wait } from '@/platform/timers'
import { userKey } from '@/store/userKey'
import { readAnswer } from '@/utils/answer'
import { balanceOf } from '~/sandbox/features/payment/wallet'
import { venueReservationsOf } from '~/sandbox/features/venues/venueReservations'
import { endTrade } from '~/sandbox/ground/payments'
import { pageOf, Refusal } from '~/sandbox/http'
import { confirmPayment, dialogs, enterPayPassword, moveClock, openApp, page, awaitPage, signIn, tap, type } from '~/test/app'
import { delayAnswers, loseAnswers, refusalPattern, renumber, rewriteAnswers, sandbox } from '~/test/sandbox'
import { payInWechat } from '~/test/wechat'
import type { VenueReservation } from '../api/venue'
import { buildVenueVerifyCode, readVenueOrderStatus, reservationTime } from '../reservations'

const { world } = sandbox
const reservations = venueReservationsOf(world)
/**
 * Returns the first record with that name, itself and not a copy, so a change to it reaches the
 * sandbox.
 */
const find = (name: string) => reservations.find(({ newVenueName }) => newVenueName === name)!
const sees = (text: string) => waitFor(() => page().getAllByText(text))
/**
 * The id goes into the query unescaped, which lets a test append further parameters such as
 * `&paid=1`.
 */
const open = (id: string) => openApp(`/pagesProperty/venueRent/reservationResult?orderId=${id}`)

beforeAll(async () => {
  await openApp()
  await signIn()
})
beforeEach(() => renumber(...reservations))

test('a paid reservation shows its QR code, opens the door only on the booked day, and is refunded when the user cancels it', async () => {
  const court = find('1号羽毛球场')
  const balance = balanceOf(world, '1')
  await open(court.id)
  await sees('预约待支付')
  expect(page().queryByAltText('二维码')).toBeNull()
  await tap('去支付')
  await confirmPayment()
  await sees('预约待使用')
  await page().findByAltText('二维码')

  court.isAccessControl = 1
  await tap('开门')
  await dialogs().findByText(refusalPattern('未到预约时间'))

  await tap('取消预约')
  await sees('可退金额')
  // The page first refuses to submit without a reason, and then refuses the reason 其他 without a
  // text.
  await tap('提交')
  await dialogs().findByText('请选择取消原因')
  await tap('请选择')
  await tap('其他')
  await tap('确定')
  await dialogs().findByText('请输入其他原因')
  await type('请输入其他原因', '下雨了')
  await tap('确定')
  // The server cancels the reservation, but the app doesn't get the first answer. Together with
  // the double click below, this checks that the user still reaches the orders page and the refund
  // is made once.
  loseAnswers('/cancelOrder', 1)
  const submit = page().getByRole('button', { name: '提交' })
  fireEvent.click(submit)
  fireEvent.click(submit)
  await awaitPage('pages/car/order')
  expect(court).toMatchObject({ status: '6', refundReason: '下雨了' })
  expect(balanceOf(world, '1')).toBe(balance) // The money goes back to WeChat.
})

test('a card for the gym still opens its door after a hundred later bookings', async () => {
  const gym = find('云庭健身房')
  // The copies get the ids 80 to 8119 and go to the front, so the gym's record lies 120 places
  // further back and can't be found among the first rows of the list.
  const later = Array.from({ length: 120 }, (_, index) => ({ ...find('亲子烘焙间'), id: `8${index}`, orderId: `8${index}`, orderNo: `CD8${index}` }))
  reservations.splice(0, 0, ...later)
  await open(gym.id)
  await sees('预约使用中')
  await page().findByAltText('二维码')
  await page().findByRole('button', { name: '开门' })
})

test('after the user has opened the door, the reservation can\'t be cancelled', async () => {
  const room = find('邻里会客厅')
  await open(room.id)
  await tap('开门')
  await dialogs().findByText('开门成功')
  await sees('预约使用中')
  await tap('取消预约')
  await tap('请选择')
  await tap('预约信息错误')
  await tap('确定')
  await tap('提交')
  // The page lets the user fill in the form; the refusal comes when the form is submitted, and the
  // status stays 3.
  await dialogs().findByText('预约已使用或已结束，不可取消')
  expect(room.status).toBe('3')
})

test('a reservation shows as paid if the user paid in a payment app while this app was closed', async () => {
  const kitchen = find('私享厨房·望江间')
  Object.assign(kitchen, { status: '1', payStatus: '1' })
  await wait(400) // The server's lists show the change only after a moment.
  await open(kitchen.id)
  let trade = ''
  // Stands in for the payment app once: it keeps the trade number from the `reqsn` parameter and
  // returns without a result, so the app doesn't learn how the payment ended.
  payInWechat.mockImplementationOnce(async ({ path }) => void ([, trade] = /reqsn=(\w+)/.exec(path!)!))
  await tap('去支付')
  await confirmPayment()
  await waitFor(() => expect(trade).toBeTruthy())
  // Completes the trade on the server's side, as if the user had paid after leaving the app.
  endTrade(world, trade, true)
  await open(kitchen.id)
  await sees('预约待使用')
  await dialogs().findByText('支付成功')
})

test('the user gets back the amount that they paid, also if they cancel in the orders tab', async () => {
  // The two amounts differ so that the page shows which one it uses: the refund must be the 89
  // that was paid, not the price of 99.
  const gym = Object.assign(find('云庭健身房'), { amount: 99, realMoney: 89 })
  await open(gym.id)
  await sees('预约使用中')
  await openApp('/pages/car/order?moduleCode=3')
  const cards = () => page().getAllByText(gym.newVenueName).map(title => within(title.closest<HTMLElement>('.me-card')!))
  // While no card has a cancel button, the click gets undefined and throws, which makes `waitFor`
  // try again.
  await waitFor(() => fireEvent.click(cards().map(card => card.queryByText('取消预约')).find(Boolean)!))
  await awaitPage('pagesProperty/venueRent/reservationCancel')
  expect((await page().findByText('本次退款')).parentElement!.textContent).toContain('¥89.00')
})

test('the cancel page shows the right venue and refund, even if the phone has stored another reservation', async () => {
  // The stored record is a wrong one, so the page has to go by the id in its address. The type
  // there is in lower case, which must work too.
  setStorage(userKey('VenueReservationCancelOrder'), find('小剧场'))
  const { id } = find('邻里会客厅')
  await openApp(`/pagesProperty/venueRent/reservationCancel?orderId=${id}&id=${id}&reservationType=a`)
  await sees('邻里会客厅')
  await sees('¥60.00')
  expect(page().queryByText('小剧场')).toBeNull()
})

test('a booking that was paid on another phone is cancelled only after the user has seen the refund', async () => {
  const court = Object.assign(find('1号羽毛球场'), { status: '1', payStatus: '1' })
  await wait(400) // The server's lists show the change only after a moment.
  await openApp(`/pagesProperty/venueRent/reservationCancel?orderId=${court.id}&reservationType=C`)
  await tap('请选择')
  await tap('计划有变，不需要了')
  await tap('确定')
  // Nothing has been paid yet, so there is no refund to show.
  expect(page().queryByText('本次退款')).toBeNull()
  // The payment arrives while the form is already filled in. The first submit must then stop and
  // show the refund, and just the second one may cancel.
  Object.assign(court, { status: '2', payStatus: '3' })
  await wait(400)
  await tap('提交')
  await dialogs().findByText('预约状态有变化，请核对后再操作')
  await page().findByText('本次退款')
  expect(court.status).toBe('2')
  await tap('提交')
  await awaitPage('pages/car/order')
  expect(court.status).toBe('6')
})

test('the page counts down the time that is left to pay', async () => {
  const court = Object.assign(find('半场篮球场'), { status: '1', payStatus: '1' })
  // 890 seconds are 14:50, which leaves 50 seconds before the minutes change. Two minutes later
  // 770 seconds are left, which is 12:50.
  rewriteAnswers('/getMyReservationQueryPageAllList', row => ({ ...row, payTimeOutCountDown: 890 }))
  await open(court.id)
  await page().findByText(/^00:14:\d\d$/)
  moveClock(120_000)
  await page().findByText(/^00:12:\d\d$/)
})

test('the record that a list stores for the detail page is used for one visit only, since it is soon out of date', async () => {
  const court = Object.assign(find('半场篮球场'), { status: '1', payStatus: '1' })
  setStorage(userKey('VenueReservationResultDetail'), { ...court })
  await open(court.id)
  await sees('去支付')
  // This answer never comes, so on the second visit a pay button could come just from the stored
  // record.
  sandbox.get('/app/communityNewVenueActivityReservation/getMyReservationQueryPageAllList', () => new Promise(() => {}))
  await open(court.id)
  expect(page().queryByText('去支付')).toBeNull()
})

test('after a payment the page waits until the server shows it, and doesn\'t ask the user to pay again', async () => {
  const court = find('1号羽毛球场')
  // The list is first empty, then shows the reservation as unpaid, then as paid. Each request
  // takes one answer away, but the last one stays and is repeated.
  const answers = [[], [{ ...court, status: '1' }], [{ ...court, status: '2' }]]
  sandbox.get('/app/communityNewVenueActivityReservation/getMyReservationQueryPageAllList', ({ query }) =>
    pageOf(answers.length > 1 ? answers.shift()! : answers[0], query))
  await open(`${court.id}&paid=1`)
  await sees('正在确认预约')
  await page().findByRole('heading', { name: '预约待使用' })
  // One answer is left when both earlier ones have been used up, so the page really asked again
  // after the empty and the unpaid one.
  expect(answers).toHaveLength(1)
})

test('when the late answer to a payment comes, the reservation shows as paid, though its record can\'t be loaded', async () => {
  const court = Object.assign(find('半场篮球场'), { status: '1', payStatus: '1' })
  let isBusy = false
  sandbox.get('/app/communityNewVenueActivityReservation/getMyReservationQueryPageAllList', ({ query }) => {
    if (isBusy) throw new Refusal('系统繁忙')
    return pageOf([court], query)
  })
  await open(court.id)
  await tap('去支付')
  await tap('余额支付')
  // The server takes the payment at once, but its answer waits until `letThrough` is called.
  // Meanwhile the user goes back to a page that still says unpaid.
  const letThrough = delayAnswers('/communityNewVenueFitnessReservation/pay')
  await confirmPayment()
  await enterPayPassword()
  await waitFor(() => expect(court.status).toBe('2'))
  // From here on the list refuses, so the page can learn of the payment just from the late answer.
  isBusy = true
  await back()
  await sees('预约待支付')
  letThrough()
  await dialogs().findByText('支付成功')
  await page().findByRole('heading', { name: '预约待使用' })
})

test('the status, the time and the QR code are read correctly from different records', () => {
  // An empty status is read from its label, and an unknown one from `orderStatus`. A digit inside
  // a text counts, but 13 isn't taken for 3. With payStatus 3, status 1 becomes 2, while 4 stays.
  const states: [object, string][] = [
    [{ status: '', statusLabel: '已退款' }, '6'], [{ status: '9', orderStatus: 2 }, '2'], [{ status: '状态3' }, '3'], [{ status: '13' }, ''],
    [{}, ''],
    [{ status: '1', payStatus: '3' }, '2'], [{ status: '4', payStatus: '3' }, '4'],
  ]
  for (const [record, status] of states) expect(readVenueOrderStatus(record)).toBe(status)

  const date = '2025-03-05 00:00:00'
  // `realEndTime` goes before `endTime`, so the first record ends at 10:30 and not at 11:00. An
  // end on the next day at 02:00 still shows as hours, but an end a month later turns the text
  // into a range of days. A missing start shows as --:--.
  const times: [object, string][] = [
    [{ reservationDate: date, startTime: '9:5', realEndTime: '2025-03-05 10:30:00', endTime: '11:00' }, '2025-03-05 09:05-10:30'],
    [{ reservationDate: date, startTime: '14:00', endTime: '16:00', realEndTime: '2025-04-05 23:59:59' }, '2025-03-05 至 2025-04-05'],
    [{ reservationDate: date, startTime: '22:00', realEndTime: '2025-03-06 02:00:00' }, '2025-03-05 22:00-02:00'],
    [{ reservationDate: date, endTime: '11:00' }, '2025-03-05 --:---11:00'],
    [{ reservationDate: date, reservationEndDate: '2025-04-03' }, '2025-03-05 至 2025-04-03'],
    [{ reservationDate: 'x' }, '-'],
  ]
  for (const [record, text] of times) expect(reservationTime(record)).toBe(text)

  // The code keeps the id as the number or the text that it was, while the type is put in upper
  // case.
  for (const id of [7, '7']) {
    expect(buildVenueVerifyCode(readAnswer({ id, reservationType: 'c' }) as VenueReservation))
      .toBe(`{"biz":"venue_reservation_verify","v":1,"id":${JSON.stringify(id)},"reservationType":"C"}`)
  }
  expect(buildVenueVerifyCode({ reservationType: 'A' })).toBe('')
})
