/*
 * Puts questions straight into the storage, in place of askMiniProgram, and delivers answers to
 * see which of them reach the payment listener.
 */
import { expect, test, vi } from 'vitest'
import { onPaymentReported, parseMiniProgramAnswer } from './miniProgram'
import { setStorage } from './storage'

test('only an answer to the app\'s own question about a payment reports its end, and only once', () => {
  const listener = vi.fn()
  onPaymentReported(listener)
  const answer = (query: string) => parseMiniProgramAnswer(`/?_mp_ts=1&${query}`)!.deliver()
  const ask = (id: string, action: string, entry?: object) => setStorage('askedMiniProgram', { id, entry, asked: { action } })
  answer('mp_pay_status=success')
  ask('7', 'requestPayment')
  // The id 6 doesn't match the stored 7, so the answer is ignored.
  answer('mp_pay_status=success&mp_request_id=6')
  ask('8', 'requestCode')
  answer('mp_pay_status=fail&mp_request_id=8')
  // This history entry names the payment page, so isFromPaymentPage keeps the answer from the
  // listener.
  ask('8a', 'requestPayment', { stack: ['/pages/mime/mime', '/pagesSub/pay/mpPayBridge?action=requestPayment'] })
  answer('mp_pay_status=cancel&mp_request_id=8a')
  expect(listener).not.toHaveBeenCalled()
  ask('9', 'requestPayment')
  const address = 'mp_pay_status=cancel&mp_request_id=9'
  answer(address)
  // The first delivery cleared the stored id, so the repeated answer matches no question.
  answer(address)
  expect(listener).toHaveBeenCalledOnce()
})
