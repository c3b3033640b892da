/*
 * Runs `useSend` against mocked `send` and `check` functions whose failures are taken from queues,
 * one per call. A lost answer leaves open whether the server has saved the change, while a refusal
 * is a definite answer. The tests count calls of `send` and `onSaved` to tell whether a change was
 * repeated, recognised as saved or given up.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { ApiError } from '@/api/failures'
import { requestRecord } from '@/api/request'
import { shownToast } from '@/platform/dialogs'
import { dialogs, inPage, openApp, tap } from '~/test/app'
import { useSend, type IfAnswerLost } from './useSend'

interface Stock { amount: number }

let stock = 10
const createLostAnswer = () => new ApiError({ code: 'REQUEST_FAIL', msg: '网络异常' })
const onSaved = vi.fn()

beforeAll(() => openApp())
beforeEach(() => {
  stock = 10
  onSaved.mockClear()
  shownToast.value = undefined
})

const takeOut = (send: (taken: Stock) => Promise<unknown>, ifAnswerLost: IfAnswerLost<Stock, { id?: string }>) => inPage(() =>
  useSend({ getEntries: (amount: number) => ({ amount }), send, ifAnswerLost, successToast: '出库成功', onSaved }))

test('if the first try arrives only after the user has tapped again, the change is still made only once', async () => {
  const send = vi.fn(async () => { throw createLostAnswer() })
  let isOffline = true
  // While offline, the look at the stock fails too, so the first tap ends without knowing whether
  // its change was saved.
  const handOut = takeOut(send, async ({ amount }) => {
    if (isOffline) throw createLostAnswer()
    return stock === 10 - amount
  })
  await expect(handOut(2)).rejects.toThrow()
  isOffline = false
  // The first try takes effect 1.5 s after the second tap begins. A single early look would still
  // find 10 and send again, so the sender has to keep looking until it finds 10 - 2 = 8.
  setTimeout(() => (stock -= 2), 1500)
  await handOut(2)
  expect([send.mock.calls.length, stock]).toEqual([1, 8])
  expect(onSaved).toHaveBeenCalledOnce()
})

const signUps: { id: string, amount: number }[] = []
test.each<[string, IfAnswerLost<Stock, { id?: string }>]>([
  ['record', async () => signUps.length > 0],
  ['list of sign-ups', { name: 'signUp', list: async () => [...signUps], identifyBy: ['amount'], isUnique: true }],
])('if a proxy refuses a sign-up, the app looks briefly into the %s, and the next tap sends it at once', async (_, ifAnswerLost) => {
  signUps.length = 0
  const answers = [new ApiError({ code: 'REQUEST_FAIL', msg: '网络异常' }, { cause: { status: 503, text: '<html>' } })]
  const send = vi.fn(async () => {
    const refusal = answers.shift()
    if (refusal) throw refusal
  })
  const signUp = inPage(() => useSend({ getEntries: () => ({ amount: 1 }), send, ifAnswerLost, isAcceptedOnce: true, onSaved }))
  const start = performance.now()
  await expect(signUp()).rejects.toThrow('网络异常')
  await signUp()
  // The limit covers both taps, including the searches, which find nothing because `signUps` stays
  // empty.
  expect(performance.now() - start).toBeLessThan(8000)
  expect([send.mock.calls.length, onSaved.mock.calls.length]).toEqual([2, 1])
})

test('a refusal counts as success only if an earlier try got no answer', async () => {
  const refusal = new ApiError({ code: 500, msg: '已取消' })
  const answers = [createLostAnswer(), refusal]
  const send = vi.fn(async () => { throw answers.shift() })
  const options = { getEntries: () => ({}), send, ifAnswerLost: 'sendAgain' as const, onSaved }
  await inPage(() => useSend({ ...options, isAlreadyDone: ({ msg }) => msg === '已取消' }))()
  expect(onSaved).toHaveBeenCalledOnce()

  // This new `useSend` has no unanswered try, so the refusal is passed on although `isAlreadyDone`
  // returns true.
  answers.push(refusal)
  await expect(inPage(() => useSend({ ...options, isAlreadyDone: () => true }))()).rejects.toBe(refusal)
  expect(onSaved).toHaveBeenCalledOnce()

  // The three lost answers use up the tries of `cancel('1')`. The refusal of '2' doesn't match the
  // unanswered entry and leaves it in place, so the last refusal still counts as success for '1'.
  answers.push(createLostAnswer(), createLostAnswer(), createLostAnswer(), refusal, refusal)
  const cancel = inPage(() => useSend({ ...options, getEntries: (id: string) => ({ id }), isAlreadyDone: () => true }))
  await expect(cancel('1')).rejects.toThrow('网络异常')
  await expect(cancel('2')).rejects.toBe(refusal)
  await cancel('1')
  expect(onSaved).toHaveBeenCalledTimes(2)
})

test('what a change needs must be loaded in `check`; if this fails after a lost answer, the app doesn\'t forget that answer', async () => {
  const load = () => requestRecord({ url: '/test/record' })
  await expect(inPage(() => useSend({ getEntries: () => ({}), send: load, ifAnswerLost: 'sendAgain' }))()).rejects.toThrow('`check`')

  // Check 1 passes and send 1 loses its answer. Check 2 then fails, which must lead to another
  // try, and check 3 and send 2 succeed: three checks, two sends.
  const answers = [undefined, createLostAnswer()]
  const check = vi.fn(async () => {
    const failure = answers.shift()
    if (failure) throw failure
  })
  const results = [createLostAnswer()]
  const send = vi.fn(async () => {
    const failure = results.shift()
    if (failure) throw failure
  })
  await inPage(() => useSend({ getEntries: () => ({}), check, send, ifAnswerLost: 'sendAgain', onSaved }))()
  expect([check.mock.calls.length, send.mock.calls.length]).toEqual([3, 2])
  expect(onSaved).toHaveBeenCalledOnce()
})

test('nothing is sent if the user declines, or if the record has changed meanwhile', async () => {
  const send = vi.fn(async () => {})
  const check = vi.fn(async () => { throw new ApiError({ code: 'CHANGED', msg: '' }) })
  const decide = inPage(() => useSend({ getEntries: () => ({}), question: () => '确定删除吗？', check, send, ifAnswerLost: 'sendAgain' }))
  const declined = decide()
  await tap('取消', dialogs)
  await declined
  expect(check).not.toHaveBeenCalled()
  // The expectation is awaited only after the tap, because `decide` can't settle while its
  // question is open.
  const confirmed = expect(decide()).rejects.toThrow()
  await tap('确定', dialogs)
  await confirmed
  expect(send).not.toHaveBeenCalled()
})
