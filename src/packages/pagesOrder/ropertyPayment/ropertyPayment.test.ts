/*
 * Walks through paying a property bill in the sandbox, from the list of houses over the bill and
 * the provider's page to the payment record. Each step waits for its page to be on top before the
 * next tap, as the same button text appears on several pages.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { beforeAll, expect, test } from 'vitest'
import { topPage } from '@/platform/pages'
import { endTrade, tradesOf } from '../../../../sandbox/families/payments'
import { dialogs, openApp, page, signIn, tap } from '../../../../test/app'
import { sandbox } from '../../../../test/sandbox'

const onTop = (path: string) => waitFor(() => expect(topPage()!.path).toBe(`pagesOrder/ropertyPayment/${path}`))

beforeAll(async () => {
  await openApp()
  await signIn()
})

test('a bill is chosen and paid on the provider\'s page, once', async () => {
  await openApp('/pagesOrder/ropertyPayment/index')
  await tap('3幢1单元1202室')
  await onTop('detail')
  await tap('立即缴费')
  // The first tap comes with no bill ticked, so it must end in this prompt and not on the next
  // page.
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
  // The last key is the newest trade, the one that this payment has just opened.
  endTrade(sandbox.world, [...tradesOf(sandbox.world).keys()].at(-1)!, true)
  await onTop('result')
  await openApp('/pagesOrder/ropertyPayment/paymentrecord')
  await waitFor(() => page().getByText('王晓梅'))
})
