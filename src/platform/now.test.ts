/*
 * Runs the clock correction on a simulated phone whose time, sleep and clock error are plain
 * numbers. Both tests share the module's state, so the difference learnt in one call is where the
 * next one starts.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { noteMoment, startTimeCorrection, now } from './now'

afterEach(() => void vi.useRealTimers())

test('the app has the server\'s time, even if the phone\'s clock is wrong or the network is slow', () => {
  const start = Date.UTC(2026, 11, 28, 1)
  const hour = 3600_000
  let time = start
  let ahead = 0
  vi.useFakeTimers({ toFake: ['Date'] })
  vi.spyOn(performance, 'now').mockImplementation(() => time)
  // Without `back`, the reply takes as long as the request, so `[9000]` is a round trip of 18
  // seconds.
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
    // The limit is above one second because the `Date` text drops the milliseconds.
    for (const line of [[20], [9000], [9000, 0], [0, 9000]]) expect(call(line)).toBeLessThan(1050)
  }
  for (const date of [undefined, '昨天']) startTimeCorrection()(date)
  expect(Math.abs(now() - time)).toBeLessThan(1050)
})

test('a tap has its right time, though the phone has slept before and after it; a clock that was set back before the tap makes nobody earlier', () => {
  const start = Date.UTC(2026, 11, 28, 1)
  let [time, slept, ahead] = [start, 0, 0]
  vi.useFakeTimers({ toFake: ['Date'] })
  // Only `Date` counts the sleep, so each sleep moves the two clocks further apart.
  vi.spyOn(performance, 'now').mockImplementation(() => time - slept)
  const pass = (minutes: number, isAsleep = false) => {
    time += minutes * 60_000
    if (isAsleep) slept += minutes * 60_000
    vi.setSystemTime(time + ahead)
  }
  const askServer = () => startTimeCorrection()(new Date(time).toUTCString())

  pass(0)
  askServer()
  pass(5)
  pass(20, true)
  pass(1)
  const [first, tappedAt] = [noteMoment(), time]
  pass(30, true)
  askServer()
  expect(Math.abs(first() - tappedAt)).toBeLessThan(1050)

  ahead = -60 * 60_000
  pass(10)
  // The clock is now an hour behind the one at the server's last answer, so `second()` takes the
  // 10 minutes that follow off the corrected time.
  const [second, tappedAgainAt] = [noteMoment(), time]
  pass(5)
  ahead = 0
  pass(5)
  askServer()
  expect(Math.abs(second() - tappedAgainAt)).toBeLessThan(1050)
})
