/*
 * Tests the list of appointments and the page of a single one. Some tests change the sandbox's
 * orders, and others replace the whole answer to show what the pages make of missing or unusual
 * values. In both cases the result is read from the page as the user sees it.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { beforeAll, expect, test } from 'vitest'
import { push, topPage } from '@/platform/pages'
import { appointmentsOf } from '~/sandbox/features/catalogue/appointments'
import { FullAnswer } from '~/sandbox/http'
import { openApp, page, signIn, tap } from '~/test/app'
import { sandbox } from '~/test/sandbox'

beforeAll(async () => {
  await openApp()
  await signIn()
})

test('a cancelled order is listed under its status, and its page shows the whole address of the resident', async () => {
  const [order] = appointmentsOf(sandbox.world).filter(({ appointmentStatus }) => appointmentStatus === '3')
  // The percent sign, "#", "&" and "?" have a meaning in URLs. The address would arrive cut or
  // garbled if it travelled in one unencoded.
  order.address = '100% 幸福里 #3 & 花园?a=1'
  await openApp('/pagesSub/order/serviceOrderList')
  await waitFor(() => page().getByText('全屋收纳'))
  fireEvent.click(page().getByRole('tab', { name: '已取消' }))
  await waitFor(() => expect(page().queryByText('全屋收纳')).toBeNull())
  await tap(order.serviceName!)
  await waitFor(() => page().getByText(order.address))
  expect(topPage()!.title).toBe('已取消')
  expect(page().getByText(order.id)).toBeTruthy()
})

test('the page of an order opens, though 60 newer orders come first in the list', async () => {
  const orders = appointmentsOf(sandbox.world)
  const { id } = orders.at(-1)!
  // The copies need ids of their own, or the search for the last order could stop at one of them.
  const later = Array.from({ length: 60 }, (_, index) => ({ ...orders[0], id: `later${index}` }))
  orders.unshift(...later)
  await push('/pagesSub/order/status/status', { id })
  await page().findByText(id)
})

test('the page of an order has no empty lines for missing values', async () => {
  // Status "5" isn't among `appointmentStates`, so the page needs its general title. The id is a
  // number here but a string in the query, and the two must still match.
  sandbox.get('/app/userOrder/queryUserAppointmentOrderList', () =>
    new FullAnswer({ rows: [{ id: 7, menuId: '201', serviceMenuName: '保洁', appointmentStatus: '5', prepayment: 88 }], total: 1 }))
  await push('/pagesSub/order/status/status', { id: '7' })
  await waitFor(() => page().getByText('7'))
  expect(topPage()!.title).toBe('订单详情')
  for (const absent of ['下单时间', '支付方式', /核销券码/, '201']) expect(page().queryByText(absent)).toBeNull()
})

test('an order whose status is 0 or missing shows the status text from the server', async () => {
  // Of the three orders, those with 0 and an empty status fall back to `paymentStatus`. The one
  // with 7 has a status and doesn't, hence two matches.
  sandbox.get('/app/userOrder/queryUserAppointmentOrderList', () => new FullAnswer({
    rows: [0, '', 7].map((appointmentStatus, id) => ({ id, serviceMenuName: '保洁', appointmentStatus, paymentStatus: '待确认' })), total: 3,
  }))
  await openApp('/pagesSub/order/serviceOrderList')
  expect(await page().findAllByText('待确认')).toHaveLength(2)
})
