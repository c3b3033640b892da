/*
 * Checks ordering from the laundry, including orders whose answer got lost, and the amounts of a
 * single line. The user signs in once for all tests, and each page test then opens the app at the
 * page it needs. The newest order is the first in the sandbox's list.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { beforeAll, expect, test } from 'vitest'
import { nextTick } from 'vue'
import { topPage } from '@/platform/pages'
import { store } from '@/store'
import { laundryOrdersOf } from '~/sandbox/features/laundry/laundryOrders'
import { dialogs, awaitNetworkError, ageLostAnswer, openApp, page, signIn, tap } from '~/test/app'
import { goOfflineAfter, loseAnswers, rewriteAnswers, sandbox } from '~/test/sandbox'
import { lineAmounts } from './LaundryOrder/lineAmounts'

beforeAll(async () => {
  await openApp()
  await signIn()
})

test('a laundry order is sent once, though its answer got lost, and the user can open it from the list of orders', async () => {
  // Without ids, the app has to fall back on the order number to open an order from the list.
  rewriteAnswers('/laundryServiceOrder/list', row => ({ ...row, id: undefined }))
  await openApp('/pagesConvenient/washClothes/washClothes')
  await tap('立即预约下单')
  await waitFor(() => page().getByText('提交预约'))
  await tap('上门取送')
  const before = laundryOrdersOf(sandbox.world).length
  // Submits the form itself, to show that an order without clothes is refused.
  fireEvent.submit(document.querySelector('.page.top form')!)
  await waitFor(() => dialogs().getByText('请添加洗衣类型'))
  await tap('添加洗衣类型')
  await tap('羽绒服')
  await tap('完成')
  loseAnswers('/order/create', 1)
  await tap('提交预约')
  await waitFor(() => expect(topPage()!.path).toBe('pagesConvenient/washClothes/washClothes'))
  const orders = laundryOrdersOf(sandbox.world)
  // One new order means that the lost answer didn't lead to a second one.
  expect([orders.length - before, orders[0].orderMoney]).toEqual([1, 46])

  const { orderNo } = orders[0]
  // Leaves the new order alone in the list, so the tap on "预估金额" finds a single match.
  orders.splice(1)
  await tap('预约记录')
  await tap('预估金额')
  await waitFor(() => page().getByText(orderNo!))
})

test('the form has the room number of the current house, unless the user has typed another one', async () => {
  await openApp('/pagesConvenient/washClothes/apply')
  const door = () => page().getByPlaceholderText<HTMLInputElement>('请输入房号')
  const setDoorNumber = (doorNumber: string) => store.SET_currentHouse({ ...store.currentHouse, doorNumber })
  const { doorNumber = '' } = store.currentHouse
  await waitFor(() => expect(door().value).toBe(doorNumber))
  setDoorNumber('9幢901')
  await waitFor(() => expect(door().value).toBe('9幢901'))
  // From this input on, the field must no longer follow the current house.
  fireEvent.input(door(), { target: { value: '门卫室' } })
  setDoorNumber(doorNumber)
  // Lets Vue's watchers run first. Otherwise the old text would prove nothing.
  await nextTick()
  expect(door().value).toBe('门卫室')
})

test('if an order was cancelled after its answer got lost, the user can send the same order again', async () => {
  await openApp('/pagesConvenient/washClothes/apply')
  for (const text of ['洗衣柜自助', '添加洗衣类型', '运动鞋', '完成']) await tap(text)
  const comeBack = goOfflineAfter('/order/create')
  await tap('提交预约')
  await waitFor(() => dialogs().getByText('正在确认结果，请稍候'))
  await awaitNetworkError()
  comeBack()
  ageLostAnswer('laundry')
  const [first] = laundryOrdersOf(sandbox.world)
  first.orderStatus = 'cancelled'
  await tap('提交预约')
  await waitFor(() => dialogs().getByText('预约提交成功'))
  // The new order has to stand before the cancelled one, as a different object.
  expect(laundryOrdersOf(sandbox.world)[0]).not.toBe(first)
})

// The columns are the line, its unit price and its amount. In the second case "面议" isn't a number,
// so 6 is used, and 6 * 2 = 12.
test.each([
  [{ subtotal: 30, quantity: 2 }, 15, 30], [{ price: '面议', unitPrice: '6', quantity: 2 }, 6, 12],
  [{ price: null as never, unitPrice: 6 }, 6, 6], [{}, 0, 0],
])('finds or calculates the price and the amount of the line %o', (line, unitPrice, amount) => {
  expect(lineAmounts(line)).toEqual({ unitPrice, amount })
})
