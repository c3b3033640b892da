import { expect, test, vi } from 'vitest'
import { onPaidAnswer, readAnswer } from './miniProgram'
import { setStorage } from './storage'

test('only the answer to a question says that WeChat has taken the money, and no link that anybody wrote', () => {
  const tell = vi.fn()
  onPaidAnswer(tell)
  readAnswer('/?_mp_ts=1&mp_pay_status=success')!.pass()
  expect(tell).not.toHaveBeenCalled()
  setStorage('askedMiniProgram', { id: '7' })
  readAnswer('/?_mp_ts=1&mp_pay_status=success&mp_request_id=7')!.pass()
  expect(tell).toHaveBeenCalledOnce()
})
