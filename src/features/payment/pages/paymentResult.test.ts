/*
 * Tests where the result page leads and what it says, and which addresses the payment page opens.
 * The tests build a stack of pages, tap the button on the result page and compare the paths that
 * remain, because closing the right pages matters as much as opening the right one.
 */
import { waitFor } from '@testing-library/dom'
import { beforeAll, expect, test } from 'vitest'
import { useServicePayment } from '@/features/serviceOrders/orderPayment'
import { pageStack, push, topPage } from '@/platform/pages'
import { buildPaymentResultUrl } from '@/services/payment/results'
import { inPage, openApp, page, awaitSiteAddress, signIn, tap } from '~/test/app'

const paths = () => pageStack.map(({ path }) => path)

beforeAll(async () => {
  await openApp()
  await signIn()
})

test('the result page describes the paid order; opening the order closes the payment pages', async () => {
  await openApp('/pages/home/home')
  await push('/pagesSub/healthdiet/healthdiet')
  // This page is one of the payment entries, so it and the pages above it have to be gone in the
  // end.
  await push('/pagesOrder/pay/index')
  await push('/pagesOrder/pay/pay')
  // The number contains '&' to show that it survives being put into an address and read again.
  await inPage(useServicePayment).showPaid({
    number: 'A&1', amount: 12.5, payChannel: 'alipay', paidAt: '2024-05-01T08:30:00.123Z',
    extra: { appointmentTime: '2024-05-02 09:00-10:00' },
  })
  // The time of payment keeps its digits: the 'T', the milliseconds and the 'Z' go, but the hour
  // isn't moved to the local time zone.
  for (const text of ['支付成功', '预计 2024年5月2日 09:00–10:00 上门', '¥12.50', 'A&1', '支付宝支付', '2024-05-01 08:30:00']) page().getByText(text)
  await tap('查看订单')
  // The entry was at index 2, so the two pages below it stay and the order opens on top of them.
  await waitFor(() => expect(paths()).toEqual(['pages/home/home', 'pagesSub/healthdiet/healthdiet', 'pagesOrder/orderDetail']))
  expect(topPage()!.query).toEqual({ orderId: 'A&1' })
})

test('after a recharge the result page leads back to the wallet page that is already open', async () => {
  await openApp('/pages/home/home')
  await push('/pagesSub/mime/wallet/wallet')
  // The wallet page is in the stack already, so the button must go back to it rather than open a
  // second one.
  await push(buildPaymentResultUrl({ status: 'success', scene: 'recharge', amount: 100 }))
  await tap('查看余额')
  await waitFor(() => expect(paths()).toEqual(['pages/home/home', 'pagesSub/mime/wallet/wallet']))
})

test('if the result of a recharge is unclear, the user can pay again, also if the recharge began on a tab page', async () => {
  // The result page is the only page here, so there is nothing to go back to. No `status` is
  // given, and the page must not claim success.
  await openApp(buildPaymentResultUrl({
    scene: 'recharge', amount: 0, failReason: '已取消支付', retryAction: '/pages/mime/mime', extra: { giftAmount: 5 },
  }))
  for (const text of ['支付结果确认中', '如已扣款，请勿重复支付', '已取消支付', '充值赠送 ¥5']) page().getByText(text)
  // An amount of 0 is left out instead of being shown as a payment of nothing.
  expect(page().queryByText('支付金额')).toBeNull()
  await tap('重新支付')
  // The tab page takes the place of the result page.
  await waitFor(() => expect(paths()).toEqual(['pages/mime/mime']))
})

// A full web address opens unchanged. One that begins with a slash stays on the app's own origin,
// even with two slashes, and a `javascript:` address opens nothing.
test.each([
  ['https://pay.example.com/h5?a=1&b=2', 'https://pay.example.com/h5?a=1&b=2'],
  ['/static/help.html', `${location.origin}/static/help.html`],
  ['//evil.example.com/x', `${location.origin}//evil.example.com/x`],
  ['javascript:alert(1)', undefined],
])('if the payment page gets the address %s, it opens %s', async (url, shown) => {
  await openApp()
  await push('/pagesSub/pay/paymentWebview', { url, title: '充值支付' })
  expect(topPage()!.title).toBe('充值支付')
  expect(await awaitSiteAddress()).toBe(shown)
})
