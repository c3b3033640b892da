import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { ApiError } from '@/api/request'
import { shownToast } from '@/platform/dialogs'
import { dialogs, inPage, openApp, tap } from '../../test/app'
import { useSend, type IfAnswerLost } from './useSend'

interface Stock { amount: number }

/** The number of items in stock. Each call that arrives takes some of them. */
let stock = 10
const lost = () => new ApiError({ code: 'REQUEST_FAIL', msg: '网络异常' })
const said = vi.fn()

beforeAll(() => openApp())
beforeEach(() => {
  stock = 10
  said.mockClear()
  shownToast.value = undefined
})

const takeOut = (send: (wanted: Stock) => Promise<unknown>, stands: IfAnswerLost<Stock, { id?: string }>) => inPage(() =>
  useSend({ getEntries: (amount: number) => ({ amount }), send, ifAnswerLost: stands, successToast: '出库成功', onSaved: said }))

test('a first try that arrives after the second tap is counted once', async () => {
  const send = vi.fn(async () => { throw lost() })
  let isOffline = true
  const handOut = takeOut(send, async ({ amount }) => {
    if (isOffline) throw lost()
    return stock === 10 - amount
  })
  await expect(handOut(2)).rejects.toThrow()
  isOffline = false
  setTimeout(() => (stock -= 2), 1500)
  await handOut(2)
  expect([send.mock.calls.length, stock]).toEqual([1, 8])
  expect(said).toHaveBeenCalledOnce()
})

test('what means the same each time is sent until it is answered; only a refusal of the first try is one', async () => {
  const refusal = new ApiError({ code: 500, msg: '已取消' })
  const answers = [lost(), refusal]
  const send = vi.fn(async () => { throw answers.shift() })
  const options = { getEntries: () => ({}), send, ifAnswerLost: 'sendAgain' as const, onSaved: said }
  await inPage(() => useSend({ ...options, isAlreadyDone: ({ msg }) => msg === '已取消' }))()
  expect(said).toHaveBeenCalledOnce()

  answers.push(refusal)
  await expect(inPage(() => useSend({ ...options, isAlreadyDone: () => true }))()).rejects.toBe(refusal)
  expect(said).toHaveBeenCalledOnce()
})

test('nothing goes out before the user has confirmed it, nor when the record has changed', async () => {
  const send = vi.fn(async () => {})
  const check = vi.fn(async () => { throw new ApiError({ code: 'CHANGED', msg: '' }) })
  const decide = inPage(() => useSend({ getEntries: () => ({}), question: () => '确定删除吗？', check, send, ifAnswerLost: 'sendAgain' }))
  const declined = decide()
  await tap('取消', dialogs)
  await declined
  expect(check).not.toHaveBeenCalled()
  const confirmed = expect(decide()).rejects.toThrow()
  await tap('确定', dialogs)
  await confirmed
  expect(send).not.toHaveBeenCalled()
})
