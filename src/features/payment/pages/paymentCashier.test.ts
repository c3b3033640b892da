/*
 * Tests the cashier from its terms to the events that its opener hears. The first test reads terms
 * directly; the others open the page as an opener does, with create and query functions of their
 * own, and go through it by taps. `open` returns a spy that records each event's name and order
 * number.
 */
import { waitFor } from '@testing-library/dom'
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { back, push, topPage } from '@/platform/pages'
import { getStorage } from '@/platform/storage'
import { openApp, signIn, tap } from '~/test/app'
import { origin } from '~/test/sandbox'
import { readTerms, type PaymentCashierInit } from './PaymentCashier/terms'

const start = 'pagesSub/healthdiet/healthdiet'
beforeAll(async () => {
  await openApp()
  await signIn()
})
beforeEach(() => openApp(`/${start}`))

// A balance of 50 for 80 yuan is shown but can't be selected, so 'alipay' takes over; 80 for 80 is
// just enough. The text '0' hides the balance row.
test.each<[PaymentCashierInit, object[], string]>([
  [
    { amount: 80, balanceAmount: 50, selectedMethod: 'balance' },
    [{ type: 'alipay' }, { available: false, disabledText: '余额不足' }], 'alipay',
  ],
  [{ amount: 80, balanceAmount: 80, selectedMethod: 'balance' }, [{ type: 'alipay' }, { available: true, tag: '可使用' }], 'balance'],
  [{ amount: 80, showBalance: '0' }, [{ type: 'alipay' }], 'alipay'],
])('with the terms %o, the cashier offers %o', (init, rows, selected) => expect(readTerms(init)).toMatchObject({ rows, selected }))

async function open(init: PaymentCashierInit) {
  const { channel } = await push('/pagesSub/pay/paymentCashier')
  const onEvent = vi.fn()
  for (const name of ['paymentSuccess', 'paymentFail', 'paymentBack']) {
    // Keeps only the order number, so that the expected calls stay short.
    channel.on(name, ({ outTradeNo }: { outTradeNo?: string }) => onEvent(name, outTradeNo))
  }
  // Sent after the listeners are set, so that no event can be missed.
  channel.emit('initPaymentCashier', { amount: 80, ...init })
  return onEvent
}

test('when the user comes back from the payment page, the cashier queries the result and reports it once', async () => {
  // The first query fails and the second says paid, inside `data`. The cashier has to ask again
  // instead of showing a failure.
  const queryPaymentResult = vi.fn(async () => ({ data: { payStatus: '3' } })).mockRejectedValueOnce(new Error('offline'))
  // The address stands beside `data`, not in it, so both levels must be read.
  const createAlipayPayment = async () => ({ paymentUrl: `${origin}/pay`, data: { channel: 'H5' } })
  const onEvent = await open({ outTradeNo: 'T1', createAlipayPayment, queryPaymentResult })
  await tap('确认支付')
  await waitFor(() => expect(topPage()).toMatchObject({ path: 'pagesSub/pay/paymentWebview', query: { url: `${origin}/pay` } }))
  await back()
  await tap('返回')
  await waitFor(() => expect(topPage()!.path).toBe(start))
  // One event for the whole visit: closing the page after the report must not add 'paymentBack'.
  expect(onEvent.mock.calls).toEqual([['paymentSuccess', 'T1']])
  // A payment with a known result must not be queried again on the next visit.
  expect(getStorage('payment-cashier:pending-payment')).toBeFalsy()
})

test('the cashier reports if a payment was refused, or if the user leaves without paying', async () => {
  // The request succeeds but its answer says refused. A rejected request would only show a toast,
  // without a result to report.
  const createBalancePayment = async () => ({ status: 'FAIL', failReason: '余额已冻结' })
  const refused = await open({ balanceAmount: 100, selectedMethod: 'balance', createBalancePayment })
  await tap('确认支付')
  await tap('返回')
  // The order number is an empty text, because neither the terms nor the answer has one.
  await waitFor(() => expect(refused.mock.calls).toEqual([['paymentFail', '']]))
  await waitFor(() => expect(topPage()!.path).toBe(start))

  const left = await open({})
  await back()
  // Leaving without a result sends no order number at all, hence `undefined`.
  await waitFor(() => expect(left.mock.calls).toEqual([['paymentBack', undefined]]))
})
