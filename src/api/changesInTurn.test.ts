import { afterEach, expect, test, vi } from 'vitest'
import { loseAnswers, sandbox } from '../../test/sandbox'
import { mayArrive } from './changesInTurn'
import { request } from './request'

afterEach(() => void vi.useRealTimers())

test.each(['id', 'workOrderId'])('a change waits for as long as an earlier one of the same %s may still arrive, and undo it', async (name) => {
  const arrived: string[] = []
  sandbox.put('/test/note', ({ body }) => void arrived.push(`${body[name]} ${body.text}`))
  const change = (id: string, text: string) => request({ url: '/test/note', method: 'put', data: { [name]: id, text } })
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  void loseAnswers('/test/note', 1)
  await expect(change('1', '六点')).rejects.toMatchObject({ code: 'REQUEST_FAIL' })

  await Promise.all([change('1', '六点'), change('2', '八点')])
  const next = change('1', '七点')
  await vi.advanceTimersByTimeAsync(mayArrive - 1000)
  expect(arrived.toSorted()).toEqual(['1 六点', '1 六点', '2 八点'])
  await vi.advanceTimersByTimeAsync(1000)
  await next
  expect(arrived.at(-1)).toBe('1 七点')
})
