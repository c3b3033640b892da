/*
 * Checks the pages with sample orders, which live in the app's storage under `mockOrders`. One
 * test pays for an order and follows it from the page to the storage; the other opens the camera
 * page of two orders.
 */
import { waitFor } from '@testing-library/dom'
import { beforeAll, expect, test } from 'vitest'
import type { MockOrder } from '@/features/orders/mockOrders'
import { getStorage } from '@/platform/storage'
import { dialogs, openApp, page, signIn, tap } from '~/test/app'

beforeAll(async () => {
  await openApp()
  await signIn()
})

const buttons = () => page().getAllByRole('button').map(button => button.textContent).join(' ')

test('after its payment, a sample order is completed and has new buttons', async () => {
  // The first 立即支付 leads from the order to a page with a countdown, and the second one there pays.
  await openApp('/pagesSub/car/orderDetail?id=TEMP20251019001')
  await tap('立即支付')
  await waitFor(() => page().getByText(/^00:29:/))
  await tap('立即支付')
  await dialogs().findByText(/不会真的扣款/)
  await waitFor(() => page().getByRole('heading', { name: '已完成' }))
  // The joined text also fixes the order of the two buttons.
  expect(buttons()).toContain('再来一单 申请退款')
  const stored = getStorage<MockOrder[]>('mockOrders') as MockOrder[]
  // The whole list of 9 orders is stored again, with the paid one changed in place.
  expect([stored.length, stored[0].appointmentStatus, stored[0].paymentStatus]).toEqual([9, 4, '已完成'])
})

// The second order has no camera data and must show a message instead.
test.each([
  ['ELDER20251017001', '张阿姨 (S2025007)'],
  ['PET20251020001', '未找到监控信息'],
])('the camera page of sample order %s shows: %s', async (id, text) => {
  await openApp(`/pagesSub/car/orderDetail?id=${id}`)
  await tap('实时监控')
  await waitFor(() => page().getByText(text))
})
