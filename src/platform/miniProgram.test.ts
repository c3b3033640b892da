import { expect, test, vi } from 'vitest'
import { onPaymentReported, parseMiniProgramAnswer } from './miniProgram'
import { setStorage } from './storage'

test('only the answer to a question says that WeChat has taken the money, and no link that anybody wrote', () => {
  const tell = vi.fn()
  onPaymentReported(tell)
  parseMiniProgramAnswer('/?_mp_ts=1&mp_pay_status=success')!.deliver()
  expect(tell).not.toHaveBeenCalled()
  setStorage('askedMiniProgram', { id: '7' })
  parseMiniProgramAnswer('/?_mp_ts=1&mp_pay_status=success&mp_request_id=7')!.deliver()
  expect(tell).toHaveBeenCalledOnce()
})
