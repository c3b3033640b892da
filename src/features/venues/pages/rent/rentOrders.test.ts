/*
 * Runs bookings of rented venues through the app's list, payment and cancel pages, and checks the
 * functions that derive the buttons, the status and the time text from a record. The page tests
 * change the shared record `rented` to play the server's part, drive the app by its visible texts,
 * and then read the record back. Each page test first sets the status and payment fields that it
 * needs.
 */
import { fireEvent, within } from '@testing-library/dom'
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { rentActions, rentTimeText, toRentOrder } from '@/features/venues/rented'
import { rentBookingsOf } from '~/sandbox/features/venues/venueRent'
import { venueReservationsOf } from '~/sandbox/features/venues/venueReservations'
import { confirmPayment, dialogs, openApp, page, awaitPage, signIn, tap } from '~/test/app'
import { renumber, sandbox } from '~/test/sandbox'
import '~/test/wechat'

const { world } = sandbox
/**
 * The tests write to this record to change what the app is told, so it must be the object that the
 * sandbox serves, not a copy.
 */
const rented = rentBookingsOf(world).find(({ userId, status }) => userId === '1' && status === '1')!
const other = venueReservationsOf(world)[0]

beforeAll(async () => {
  await openApp()
  await signIn()
})
beforeEach(() => renumber(rented))

test('if a booking was paid on another phone, the user reads so before they can cancel it', async () => {
  // 900000 ms leave 15 minutes to pay, so the booking doesn't run out during the test.
  Object.assign(rented, { status: '0', payStatus: '1', payBefore: Date.now() + 900000 })
  await openApp('/pagesProperty/venueRent/apply-list?status=0')
  await page().findByText('去支付')
  // The record changes after the list has drawn its buttons, so the page still offers to cancel an
  // unpaid booking.
  Object.assign(rented, { status: '1', payStatus: '3' })
  await tap('取消订单')
  await tap('确定', dialogs)
  await dialogs().findByText('预约状态有变化，请核对后再操作')
  await page().findByText('已不在此列表')
  expect(rented.status).toBe('1')
})

test('paying or cancelling a rented venue doesn\'t change another reservation with the same number', async () => {
  Object.assign(rented, { status: '0', payStatus: '1', payBefore: Date.now() + 900000 })
  // With both numbers shared, code that looks a booking up by its number alone could pay or cancel
  // `other`.
  Object.assign(other, { id: rented.id, orderId: rented.orderId, status: '1', payStatus: '1' })
  await openApp('/pagesProperty/venueRent/apply-list?status=0')
  await tap('去支付')
  await awaitPage('pagesSub/pay/paymentAllinpayCashier')
  await confirmPayment('60.00')
  await dialogs().findByText('支付成功')
  await awaitPage('pagesProperty/venueRent/apply-list')
  expect([rented.status, other.status]).toEqual(['1', '1'])
  expect([rented.payStatus, other.payStatus]).toEqual(['3', '1'])
  await page().findByText('暂无订单')

  await tap('预约中')
  await tap(rented.newVenueName!)
  await awaitPage('pagesProperty/venueRent/apply-detail')
  await tap('取消预约')
  await tap('再想想', dialogs)
  await tap('取消预约')
  await dialogs().findByText('确定取消预约吗？')
  fireEvent.click(within(document.querySelector<HTMLElement>('.dialog-host')!).getByText('确定'))
  await dialogs().findByText('取消预约成功')
  await awaitPage('pagesProperty/venueRent/apply-list')
  expect([rented.status, other.status]).toEqual(['3', '1'])
  await page().findByText('暂无订单')
})

test('the status and the kind of price decide which buttons and days a booking shows', () => {
  // `allowed` joins the labels in the order cancel, pay, door. `cancel` is a label itself, while
  // `pay` and `door` act as flags. With status 6, a 月卡 gives '退款 开门', but a 季卡 gives just '开门'.
  const cases: [status: string, consumeType: string, allowed: string][] = [
    ['0', '按小时', '取消订单 去支付'], ['1', '按小时', '取消订单 开门'], ['6', '月卡', '退款 开门'], ['6', '季卡', '开门'], ['6', '包年', '开门'], ['6', '单次票', '开门'],
    ['6', '按小时', ''], ['3', '月卡', ''],
  ]
  for (const [status, consumeType, allowed] of cases) {
    const { cancel, pay, door } = rentActions({ status, consumeType })
    expect([cancel, pay && '去支付', door && '开门'].filter(Boolean).join(' ')).toBe(allowed)
  }
  // A record with payStatus 3 that still has status 0 is read as 1, while status 4 stays 4.
  expect(['0', '4'].map(status => toRentOrder({ id: '1', status, payStatus: '3' }).status)).toEqual(['1', '4'])

  const times = { reservationDate: '2025-03-05', startTime: '08:00', endTime: '2025-03-05 10:00:00' }
  expect(rentTimeText({ ...times, consumeType: '按小时' })).toBe('2025/03/05 08:00-10:00')
  // A 月卡 ends 30 days after its first day and a 季卡 90 days after it, so 5 March leads to 4 April
  // and 3 June.
  expect(rentTimeText({ ...times, endTime: '20:00:00', consumeType: '月卡' })).toBe('2025/03/05-2025/04/04 08:00-20:00')
  expect(rentTimeText({ ...times, endTime: '20:00', consumeType: '季卡' })).toBe('2025/03/05-2025/06/03 08:00-20:00')
  // The character 季 alone doesn't make a season card, so this price keeps a single day.
  expect(rentTimeText({ ...times, consumeType: '旺季价' })).toBe('2025/03/05 08:00-10:00')
  expect(rentTimeText({ ...times, consumeType: '年卡（12个月）' })).toBe('2025/03/05-2026/03/05 08:00-10:00')
  expect(rentTimeText({ ...times, reservationDate: 'x', consumeType: '' })).toBe('-')
})
