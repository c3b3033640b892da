import { afterEach, expect, test, vi } from 'vitest'
import { startTimeCorrection, now } from './now'

afterEach(() => void vi.useRealTimers())

test('the app has the server\'s time, even if the phone\'s clock is wrong or the network is slow', () => {
  const start = Date.UTC(2026, 11, 28, 1)
  const hour = 3600_000
  let time = start
  let ahead = 0
  vi.useFakeTimers({ toFake: ['Date'] })
  vi.spyOn(performance, 'now').mockImplementation(() => time)
  const call = ([there, back = there]: number[]) => {
    vi.setSystemTime(time + ahead)
    const correctTime = startTimeCorrection()
    const date = new Date(time += there).toUTCString()
    vi.setSystemTime((time += back) + ahead)
    correctTime(date)
    return Math.abs(now() - time)
  }

  expect([call([20]), call([9000]), call([0, 9000])]).toEqual([0, 0, 0])
  for (const clock of [-3 * hour, 48 * hour, 20_000, 0]) {
    ahead = clock
    for (const line of [[20], [9000], [9000, 0], [0, 9000]]) expect(call(line)).toBeLessThan(1050)
  }
  for (const date of [undefined, '昨天']) startTimeCorrection()(date)
  expect(Math.abs(now() - time)).toBeLessThan(1050)
})
