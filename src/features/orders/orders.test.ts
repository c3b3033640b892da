/*
 * Checks two readers of orders without opening a page: the functions that turn a reservation into
 * a status and a time text, and the function that brings an order of the mall into one form. Both
 * tests are tables whose rows hold the input and the result to expect. The status of a venue
 * depends on the current time, so the first test sets the clock for each row, and the real clock
 * comes back after the last test.
 */
import { afterAll, expect, test, vi } from 'vitest'
import { toVenueOrder, venueStatus, venueTimeText } from '@/features/venues/venueOrder'
import { readMallOrder } from './pages/OrdersTab/mallOrder'

afterAll(() => void vi.useRealTimers())

/**
 * The start is a bare time while the end has its own date, and the expected text still joins them
 * to "09:00-10:00".
 */
const perUse = { pricingPolicyTypeName: '按次', reservationDate: '2026-01-15 00:00:00', startTime: '09:00', endTime: '2026-01-15 10:00:00' }
const monthly = { typeName: '包月', reservationDate: '2026-01-15', realEndTime: '2026-02-15 23:59:59' }

// The end itself still counts as in use: 10:00:00 gives 使用中, and one second later the text is 待使用
// again. The name 旺季度假价 contains 季度 by chance and mustn't be read as a quarterly booking.
test.each([
  ['2026-01-15 08:59:59', perUse, '待使用', '2026-01-15 09:00-10:00'],
  ['2026-01-15 10:00:00', perUse, '使用中', '2026-01-15 09:00-10:00'],
  ['2026-01-15 10:00:01', perUse, '待使用', '2026-01-15 09:00-10:00'],
  ['2026-02-15 23:59:59', monthly, '使用中', '有效期至2026-02-15'],
  ['2026-02-16 00:00:00', monthly, '待使用', '有效期至2026-02-15'],
  ['2026-04-15 12:00:00', { ...monthly, typeName: '包季' }, '使用中', '有效期至2026-02-15'],
  ['2026-04-15 12:00:00', { ...monthly, typeName: '按季' }, '使用中', '有效期至2026-02-15'],
  ['2026-12-15 12:00:00', { ...monthly, typeName: '年度' }, '使用中', '有效期至2026-02-15'],
  ['2026-01-20 12:00:00', { ...monthly, typeName: '旺季度假价（按年龄）' }, '待使用', '有效期至2026-02-15'],
  [
    '2026-01-14 12:00:00', { pricingPolicyTypeName: '七日体验', reservationDate: '2026-01-15', reservationEndDate: '2026-01-21' },
    '待使用', '有效期至2026-01-21',
  ],
  ['2026-01-15 09:30:00', { ...perUse, pricingPolicyTypeName: '按小时' }, '待使用', '2026-01-15 09:00-10:00'],
  ['2026-01-15 09:30:00', { ...perUse, reservationDate: undefined }, '待使用', '-'],
])('at %s, a venue booked as %o shows "%s"', (now, reservation, status, time) => {
  // Only `Date` is replaced, so timers keep running as usual.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(now) })
  const order = toVenueOrder({ id: '1', status: '2', ...reservation })
  expect([venueStatus(order).text, venueTimeText(order)]).toEqual([status, time])
})

// In the last row, the counts 2 and "3" add up to the number 5, and a price that is no number is
// shown as it is.
test.each([
  [{ status: '0', orderStatus: '6', payPrice: 30 }, { state: '0', count: 0, amount: '30', due: 30 }, '待付款'],
  [{ status: '6', refundStatus: '2', paidAmount: '12.5' }, { amount: '12.50', due: undefined }, '部分退款'],
  [{ status: '6', refund_status: '7' }, {}, '退款中'],
  [{ orderState: '4', items: '' as never, goodsList: [{ goodsName: '米', price: '12.00', num: 2 }, { quantity: '3' }], totalAmount: '面议' }, {
    count: 5, amount: '面议', lines: [{ name: '米', price: '12', count: 2 }, { name: '商品', price: '0', count: '3' }],
  }, '待收货'],
])('the app understands the order %o, although the mall has several names for each field', (order, shown, status) => {
  expect(readMallOrder(order)).toMatchObject({ ...shown, status: { text: status } })
})
