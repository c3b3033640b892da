/*
 * Follows the older way of paying from the list of houses through the bills and the cashier to the
 * provider's page, with stops and returns in between. `onTop` waits for a page of this group,
 * since a page may open some time after the tap. Several tests hold back or change the server's
 * answers to check what the app does in the meantime.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { beforeAll, expect, test } from 'vitest'
import { back, push, topPage } from '@/platform/pages'
import { wait } from '@/platform/timers'
import { endTrade, tradesOf } from '~/sandbox/ground/payments'
import { dialogs, openApp, page, signIn, tap } from '~/test/app'
import { sandbox } from '~/test/sandbox'

const onTop = (path: string) => waitFor(() => expect(topPage()!.path).toBe(`pagesOrder/ropertyPayment/${path}`))

beforeAll(async () => {
  await openApp()
  await signIn()
})

test('a user who has left the provider\'s page can start the payment again, and pays the chosen bill once', async () => {
  await openApp('/pagesOrder/ropertyPayment/index')
  await tap('3幢1单元1202室')
  await onTop('detail')
  await tap('立即缴费')
  await waitFor(() => dialogs().getByText('请选择要缴费的账单'))
  const [box] = await waitFor(() => page().getAllByRole('checkbox'))
  fireEvent.click(box)
  await tap('立即缴费')
  await onTop('pay')
  await tap('立即缴费')
  await onTop('makePricePay')
  await tap('微信支付')
  await tap('立即支付')
  await waitFor(() => expect(topPage()!.path).toBe('pagesSub/pay/paymentWebview'))
  await back()
  const note = '暂未查到支付结果：已支付的请稍候，未支付的可重新支付'
  await page().findByText(note)
  await back()
  await onTop('pay')
  await page().findByText(note)
  await tap('立即缴费')
  await onTop('makePricePay')
  // This is the order of the second try, which is the one that gets paid.
  const { orderId } = topPage()!.query
  await tap('支付宝')
  await tap('立即支付')
  await waitFor(() => expect(topPage()!.path).toBe('pagesSub/pay/paymentWebview'))
  // Ends only the newest trade, that of the second try; the first one stays open.
  endTrade(sandbox.world, [...tradesOf(sandbox.world).keys()].at(-1)!, true)
  // The app counts every status except "0", "1" and "2" as paid.
  sandbox.get('/app/propertyPay/:id', ({ params }) => ({ id: params.id, payStatus: params.id === orderId ? '4' : '1' }))
  await onTop('result')
  await openApp('/pagesOrder/ropertyPayment/paymentrecord')
  await waitFor(() => page().getByText('王晓梅'))
})

test('if the user has chosen no bill, the payment page says so, and not that the bills are paid', async () => {
  await openApp('/pagesOrder/ropertyPayment/index')
  // The query has no `sekect`, so the page gets no bills at all.
  await push('/pagesOrder/ropertyPayment/pay', { name: '3幢1单元1202室' })
  await tap('去选择')
  await onTop('index')
  expect(page().queryByText('账单已缴清')).toBeNull()
})

test('if the amount of a bill has changed, the user sees the new amount before paying', async () => {
  // The handler reads this variable at each request, so a new value acts like a change on the
  // server.
  let totalAmount = '260.50'
  sandbox.get('/app/propertyPay/billDetail', ({ query }) => ({ id: query.billId, totalAmount, paidAmount: null }))
  await openApp('/pagesOrder/ropertyPayment/index')
  // The page is given 245, but must show the 260.50 that the server reports.
  await push('/pagesOrder/ropertyPayment/pay', { sekect: JSON.stringify([{ billId: '7', month: '2026-11', unpaidAmount: 245 }]) })
  await waitFor(() => expect(page().getAllByText('¥260.50')).toHaveLength(2))
  totalAmount = '280'
  await tap('立即缴费')
  await dialogs().findByText('账单有变化，请核对后再支付')
  expect([page().getAllByText('¥280.00').length, topPage()!.path]).toEqual([2, 'pagesOrder/ropertyPayment/pay'])
})

test('a user who leaves while a payment starts doesn\'t get to the provider\'s page, and can start another payment at once', async () => {
  // Collects the functions that resolve the open requests, so that the test can answer them one by
  // one and late.
  const answerCalls: ((address: string) => void)[] = []
  sandbox.get('/app/propertyPay/pay', () => new Promise(resolve => answerCalls.push(resolve)))
  await openApp('/pagesOrder/ropertyPayment/index')
  // Both rounds use the same order. The first is left while its request is open, and this must not
  // block the second.
  for (const times of [1, 2]) {
    await push('/pagesOrder/ropertyPayment/makePricePay', { prices: 245, orderId: 1, name: '3幢1单元1202室' })
    await tap('微信支付')
    await tap('立即支付')
    await waitFor(() => expect(answerCalls).toHaveLength(times))
    if (times === 1) await back()
  }
  // The late answer belongs to the page the user has left, so the new cashier page must stay on
  // top.
  answerCalls[0]('https://pay.example/1')
  await wait(100)
  await onTop('makePricePay')
  answerCalls[1]('https://pay.example/2')
  await waitFor(() => expect(topPage()!.path).toBe('pagesSub/pay/paymentWebview'))
})

test('while the bills of one year are loading, the bills of another year don\'t show', async () => {
  await openApp('/pagesOrder/ropertyPayment/index')
  await tap('3幢1单元1202室')
  // Boxes must show first; otherwise the empty list at the end would prove nothing.
  await waitFor(() => page().getAllByRole('checkbox'))
  // This request never ends, so the page stays in the state of loading.
  sandbox.get('/app/propertyPay/unpaidBills', () => new Promise(() => {}))
  await tap(/^\d{4}年$/)
  await tap(`${new Date().getFullYear() - 2}年`)
  await waitFor(() => expect(page().queryAllByRole('checkbox')).toEqual([]))
})
