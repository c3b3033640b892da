/*
 * Runs `endOrder` against scripted answers to its two calls, `query` and `cancel`, and checks how
 * it says the order has ended. Each row of the table lists these answers in the order in which
 * they are given. Both lists are used up during a run, so what is left in them shows whether each
 * expected call was made.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { ApiError, createMissingError } from '@/api/failures'
import { closed, failed, open, paid, type PaymentState } from './answers'
import { endOrder } from './endOrder'

const refusal = (msg: string) => new ApiError({ code: 500, msg })
const lost = new ApiError({ code: 'REQUEST_FAIL', msg: '网络异常' })

/** Each answer is given once. After the last one, nothing may be called any more. */
const answerInTurn = (answers: unknown[]) => vi.fn(async () => {
  // A call too many throws here, and `endOrder` receives that as a failed request.
  expect(answers).not.toHaveLength(0)
  const answer = answers.shift()
  if (answer instanceof Error) throw answer
  return answer
})

// For example, `[open, paid()]` with one refusal means: the first query reads "unpaid", the
// cancellation is refused, and the second query finds the payment, so the end is "paid". No row
// has two cancellations, because the second try returns before it would cancel.
test.each<[earlier: string, states: (PaymentState | Error | undefined)[], cancellations: unknown[], end: string]>([
  ['is paid', [paid()], [], 'paid'],
  ['is cancelled', [closed()], [], 'closed'],
  ['is deleted', [undefined], [], 'closed'],
  ['isn\'t found', [createMissingError()], [], 'closed'],
  ['is unpaid', [open], [undefined], 'closed'],
  ['is unpaid after a failed payment', [failed()], [undefined], 'closed'],
  ['is unpaid, but the server knows of a payment', [open], [refusal('订单已支付，不能取消')], 'taken'],
  ['was paid just before the cancellation', [open, paid()], [refusal('当前状态不能取消')], 'paid'],
  ['is cancelled, but the answer gets lost', [open, closed()], [lost], 'closed'],
  ['can\'t be cancelled', [open, open], [refusal('系统繁忙')], 'unknown'],
  ['can\'t be cancelled online', [open, open], [refusal('在线取消已关闭，请联系客服')], 'unknown'],
  ['still looks unpaid, but the server calls it closed', [open, open], [refusal('订单已关闭')], 'closed'],
  ['can\'t be loaded', [lost], [], 'unknown'],
  ['can\'t be loaded after the cancellation', [open, lost], [lost], 'unknown'],
])('if the earlier order %s, a new one takes its place only if nobody can pay both', async (_, states, cancellations, end) => {
  // After a failed cancellation, `endOrder` waits for `settlingTime`. Fake timers let that pass at
  // once.
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const ended = endOrder({ query: answerInTurn(states) as () => Promise<PaymentState>, cancel: answerInTurn(cancellations) })
  await vi.runAllTimersAsync()
  expect([(await ended).status, states.length, cancellations.length]).toEqual([end, 0, 0])
})
