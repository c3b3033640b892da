import { waitFor } from '@testing-library/dom'
import { beforeAll, expect, test, vi } from 'vitest'
import { back, push, topPage } from '@/platform/pages'
import { getStorage } from '@/platform/storage'
import { openApp, signIn, tap } from '../../../../test/app'
import { origin } from '../../../../test/sandbox'
import { readTerms, type PaymentCashierInit } from './PaymentCashier/terms'

const start = 'pagesSub/healthdiet/healthdiet'
beforeAll(async () => {
  await openApp(`/${start}`)
  await signIn()
  await openApp(`/${start}`)
})

test.each<[PaymentCashierInit, object[], string]>([
  [
    { amount: 80, balanceAmount: 50, selectedMethod: 'balance' },
    [{ type: 'alipay' }, { available: false, disabledText: '余额不足' }], 'alipay',
  ],
  [{ amount: 80, balanceAmount: 80, selectedMethod: 'balance' }, [{ type: 'alipay' }, { available: true, tag: '可使用' }], 'balance'],
  [{ amount: 80, showBalance: '0' }, [{ type: 'alipay' }], 'alipay'],
])('%o offers %o', (init, rows, selected) => expect(readTerms(init)).toMatchObject({ rows, selected }))

async function open(init: PaymentCashierInit) {
  const { channel } = await push('/pagesSub/pay/paymentCashier')
  const heard = vi.fn()
  for (const name of ['paymentSuccess', 'paymentFail', 'paymentBack']) {
    channel.on(name, ({ outTradeNo }: { outTradeNo?: string }) => heard(name, outTradeNo))
  }
  channel.emit('initPaymentCashier', { amount: 80, ...init })
  return heard
}

test('a payment on a page of its own is asked for on the way back, and its opener hears one thing', async () => {
  const queryPaymentResult = vi.fn(async () => ({ data: { payStatus: '3' } })).mockRejectedValueOnce(new Error('offline'))
  const createAlipayPayment = async () => ({ paymentUrl: `${origin}/pay`, data: { channel: 'H5' } })
  const heard = await open({ outTradeNo: 'T1', createAlipayPayment, queryPaymentResult })
  await tap('确认支付')
  await waitFor(() => expect(topPage()).toMatchObject({ path: 'pagesSub/pay/paymentWebview', query: { url: `${origin}/pay` } }))
  await back()
  await tap('返回')
  await waitFor(() => expect(topPage()!.path).toBe(start))
  expect(heard.mock.calls).toEqual([['paymentSuccess', 'T1']])
  expect(getStorage('payment-cashier:pending-payment')).toBeFalsy()
})

test('a refused payment is told as failed, and a user who leaves without paying as gone', async () => {
  const createBalancePayment = async () => ({ status: 'FAIL', failReason: '余额已冻结' })
  const refused = await open({ balanceAmount: 100, selectedMethod: 'balance', createBalancePayment })
  await tap('确认支付')
  await tap('返回')
  await waitFor(() => expect(refused.mock.calls).toEqual([['paymentFail', '']]))
  await waitFor(() => expect(topPage()!.path).toBe(start))

  const left = await open({})
  await back()
  await waitFor(() => expect(left.mock.calls).toEqual([['paymentBack', undefined]]))
})
