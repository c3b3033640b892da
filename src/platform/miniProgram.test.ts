import { expect, test, vi } from 'vitest'
import { onPaymentReported, parseMiniProgramAnswer } from './miniProgram'
import { setStorage } from './storage'

test('a link that anybody can write doesn\'t report a payment, but an answer to the app\'s own question does', () => {
  const listener = vi.fn()
  onPaymentReported(listener)
  parseMiniProgramAnswer('/?_mp_ts=1&mp_pay_status=success')!.deliver()
  expect(listener).not.toHaveBeenCalled()
  setStorage('askedMiniProgram', { id: '7' })
  parseMiniProgramAnswer('/?_mp_ts=1&mp_pay_status=success&mp_request_id=7')!.deliver()
  expect(listener).toHaveBeenCalledOnce()
})
