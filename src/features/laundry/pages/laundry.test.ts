import { fireEvent, waitFor } from '@testing-library/dom'
import { expect, test } from 'vitest'
import { nextTick } from 'vue'
import { topPage } from '@/platform/pages'
import { store } from '@/store'
import { laundryOrdersOf } from '../../../../sandbox/features/laundry/laundryOrders'
import { dialogs, awaitNetworkError, ageLostAnswer, openApp, page, signIn, tap } from '../../../../test/app'
import { goOfflineAfter, loseAnswers, rewriteAnswers, sandbox } from '../../../../test/sandbox'
import { lineAmounts } from './LaundryOrder/lineAmounts'

test('clothes are ordered once, also when the answer is lost, and followed in the orders tab', async () => {
  await openApp()
  await signIn()
  // Some orders have a number, but no id.
  rewriteAnswers('/laundryServiceOrder/list', row => ({ ...row, id: undefined }))
  await openApp('/pagesConvenient/washClothes/washClothes')
  await tap('立即预约下单')
  await waitFor(() => page().getByText('提交预约'))
  await tap('上门取送')
  const before = laundryOrdersOf(sandbox.world).length
  fireEvent.submit(document.querySelector('.page.top form')!)
  await waitFor(() => dialogs().getByText('请添加洗衣类型'))
  await tap('添加洗衣类型')
  await tap('羽绒服')
  await tap('完成')
  loseAnswers('/order/create', 1)
  await tap('提交预约')
  await waitFor(() => expect(topPage()!.path).toBe('pagesConvenient/washClothes/washClothes'))
  const orders = laundryOrdersOf(sandbox.world)
  expect([orders.length - before, orders[0].orderMoney]).toEqual([1, 46])

  const { orderNo } = orders[0]
  orders.splice(1)
  await tap('预约记录')
  await tap('预估金额')
  await waitFor(() => page().getByText(orderNo!))
})

test('clothes are fetched at the house that the user has turned to, unless they have named another door', async () => {
  await openApp('/pagesConvenient/washClothes/apply')
  const door = () => page().getByPlaceholderText<HTMLInputElement>('请输入房号')
  const turnTo = (doorNumber: string) => store.SET_currentHouse({ ...store.currentHouse, doorNumber })
  const { doorNumber = '' } = store.currentHouse
  await waitFor(() => expect(door().value).toBe(doorNumber))
  turnTo('9幢901')
  await waitFor(() => expect(door().value).toBe('9幢901'))
  fireEvent.input(door(), { target: { value: '门卫室' } })
  turnTo(doorNumber)
  await nextTick()
  expect(door().value).toBe('门卫室')
  fireEvent.input(door(), { target: { value: doorNumber } })
})

test('clothes are ordered anew if the first order has arrived without an answer and was cancelled', async () => {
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
  expect(laundryOrdersOf(sandbox.world)[0]).not.toBe(first)
})

test.each([
  [{ subtotal: 30, quantity: 2 }, 15, 30], [{ price: '面议', unitPrice: '6', quantity: 2 }, 6, 12],
  [{ price: null as never, unitPrice: 6 }, 6, 6], [{}, 0, 0],
])('a line that says %o', (line, unitPrice, amount) => {
  expect(lineAmounts(line)).toEqual({ unitPrice, amount })
})
