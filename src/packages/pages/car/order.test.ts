/*
 * Drives the order tab through the opened app against a sandboxed service. The tests share the
 * sandbox's orders and change them, so their sequence matters: one lets an order run out, and the
 * last moves the visit on that the test before it still needs waiting for service. The `broken`
 * switch makes just the request for a single order fail, while the list still loads.
 */
import { fireEvent, waitFor, within } from '@testing-library/dom'
import { beforeAll, expect, test } from 'vitest'
import { back, pageStack } from '@/platform/pages'
import { nextStep, serviceOrdersOf } from '../../../../sandbox/families/serviceOrders'
import { Refusal } from '../../../../sandbox/http'
import { dialogs, openApp, page, signIn, tap } from '../../../../test/app'
import { sandbox } from '../../../../test/sandbox'

const serviceOrders = serviceOrdersOf(sandbox.world)
/**
 * An order of user 1 that still waits for payment.
 */
const order = serviceOrders.find(({ appointmentStatus, userId }) => userId === '1' && appointmentStatus === '1')!
const paths = () => pageStack.map(({ path }) => path)
const cashier = 'pagesSub/pay/paymentAllinpayCashier'

/** Troubles of the service when it is asked for an order. */
let broken = false
// The answer has the whole seconds left instead of `payBefore`, worked out anew for each request.
sandbox.get('/app/biz/benefit/userOrder/:id', ({ params }) => {
  if (broken) throw new Refusal('系统繁忙')
  const { payBefore, ...found } = serviceOrders.find(({ id }) => id === params.id)!
  return { ...found, payTimeOutCountDown: Math.floor((payBefore - Date.now()) / 1000) }
})

beforeAll(async () => {
  await openApp()
  await signIn()
})

test('opens at the orders that a shortcut means', async () => {
  // `types` is a shortcut's number, not a status: 8 leads to status "9", 退款中. A `types` or
  // `moduleCode` that stands for nothing falls back to the first tab, 全部.
  for (const [query, status] of [['types=1', '待支付'], ['types=2', '待服务'], ['types=8', '退款中'], ['types=0', '全部'], ['moduleCode=1', '全部']]) {
    await openApp(`/pages/car/order?${query}`)
    await waitFor(() => expect(page().getByRole('tab', { selected: true }).textContent).toBe(status))
  }
})

test('only the service decides that time has run out, and two taps open one cashier', async () => {
  await openApp('/pages/car/order?types=1')
  await page().findByText(/^00:\d\d:\d\d$/)
  broken = true
  await tap('去支付')
  await dialogs().findByText('系统繁忙')
  broken = false
  // The refused request must leave the order waiting for payment.
  expect(order.appointmentStatus).toBe('1')

  const button = await page().findByRole('button', { name: '去支付' })
  // Nothing is awaited between the two clicks, so the second comes before the first can have
  // opened the cashier.
  fireEvent.click(button)
  fireEvent.click(button)
  await waitFor(() => expect(paths()).toEqual(['pages/car/order', cashier]))
  await back()
  await dialogs().findByText('已取消支付')

  // Three seconds from now the order runs out, and its status must then turn from "1" to "0".
  order.payBefore = Date.now() + 3000
  await tap('去支付')
  await dialogs().findByText('订单已超时')
  await page().findByText('暂无订单')
  expect(order.appointmentStatus).toBe('0')
})

test('an order opens with what the list knows of it', async () => {
  await openApp('/pages/car/order')
  // Set after the app has opened, so the heading further down can come just from what the list had
  // loaded.
  broken = true
  await tap('半天陪诊')
  await dialogs().findByText('系统繁忙')
  await page().findByRole('heading', { name: '待服务' })
  // The switch is shared, so the next test would be refused as well if it stayed on.
  broken = false
})

test('shows what the worker has done when it is shown again', async () => {
  const visit = serviceOrders.find(({ serviceName }) => serviceName === '半天陪诊')!
  await openApp('/pages/car/order')
  // This element is kept on purpose: after the return its own text must change.
  const card = (await page().findByText('半天陪诊')).closest('article')!
  expect(card.textContent).toContain('待服务')
  // Moves the order on in the service alone; the page isn't told.
  nextStep(sandbox.world, visit.id)
  // Other cards may have the same button, so the search is limited to this one.
  await tap('再来一单', () => within(card))
  await waitFor(() => expect(paths().at(-1)).toBe('pagesOrder/pay/index'))
  await back()
  await waitFor(() => expect(card.textContent).toContain('服务中'))
})
