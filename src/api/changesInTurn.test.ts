/*
 * Tests through `request` how changes to one record wait for each other after an answer was lost.
 * The sandbox plays the server, and `loseAnswers` makes one call go unanswered. The fake clock
 * then moves to one second before the end of `lateArrivalTime`, where nothing more may have been
 * sent, and on to the end.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { loseAnswers, sandbox } from '~/test/sandbox'
import { lateArrivalTime } from './changesInTurn'
import { request, requestRecord } from './request'

afterEach(() => void vi.useRealTimers())

test.each(['id', 'workOrderId'])('after an unanswered change, which may arrive late, the next with the same %s waits', async (name) => {
  const arrived: string[] = []
  sandbox.put('/test/note', ({ body }) => void arrived.push(`${body[name]} ${body.text}`))
  const change = (id: string, text: string) => request({ url: '/test/note', method: 'put', data: { [name]: id, text } })
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  void loseAnswers('/test/note', 1)
  await expect(change('1', '六点')).rejects.toMatchObject({ code: 'REQUEST_FAIL' })

  // Neither of these waits: the first repeats the unanswered change with the same text, and the
  // second belongs to another record.
  await Promise.all([change('1', '六点'), change('2', '八点')])
  const next = change('1', '七点')
  await vi.advanceTimersByTimeAsync(lateArrivalTime - 1000)
  // Sorted, because the two parallel changes may arrive in either order. "1 六点" is there twice, as
  // the first one arrived although its answer was lost.
  expect(arrived.toSorted()).toEqual(['1 六点', '1 六点', '2 八点'])
  await vi.advanceTimersByTimeAsync(1000)
  await next
  expect(arrived.at(-1)).toBe('1 七点')
})

test('a waiting change reads the record right before it is sent, so it undoes nothing that has changed meanwhile', async () => {
  const note = { id: '1', text: '六点', place: '门口' }
  sandbox.put('/test/note', ({ body }) => void Object.assign(note, body))
  const change = (changes: object) => request({
    url: '/test/note', method: 'put', data: { id: '1', ...changes }, latest: async () => ({ ...note }),
  })
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  void loseAnswers('/test/note', 1)
  await expect(change({ text: '七点' })).rejects.toMatchObject({ code: 'REQUEST_FAIL' })
  const next = change({ place: '亭子' })
  await vi.advanceTimersByTimeAsync(lateArrivalTime - 1000)
  // Stands for a change from elsewhere during the wait. A record read at the time of the call
  // would still hold "七点" and overwrite this.
  note.text = '八点'
  await vi.advanceTimersByTimeAsync(1000)
  await next
  expect(note).toEqual({ id: '1', text: '八点', place: '亭子' })
})

test('if a record can\'t be read, its change is never sent, and the next change doesn\'t wait for it', async () => {
  const note = { id: '1', text: '六点' }
  sandbox.get('/test/note', () => note)
  sandbox.put('/test/note', ({ body }) => void Object.assign(note, body))
  const latest = () => requestRecord<typeof note>({ url: '/test/note' })
  const change = (text: string) => request({ url: '/test/note', method: 'put', data: { id: '1', text }, latest })
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  // The lost answer is that of the read in `latest`, so the PUT never starts.
  void loseAnswers('/test/note', 1)
  await expect(change('七点')).rejects.toThrow()
  // The clock stands still here, so if this change waited, the test would time out.
  await change('八点')
  expect(note.text).toBe('八点')
})
