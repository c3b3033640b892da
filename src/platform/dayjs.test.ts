/*
 * Runs the same checks under three phone time zones, one of them with summer time, and expects
 * China's clock each time. Times are read, shifted, cut to a unit and compared.
 */
import { afterAll, expect, test } from 'vitest'
import dayjs from './dayjs'

const { TZ } = process.env
afterAll(() => void (process.env.TZ = TZ))

test.each(['Asia/Shanghai', 'America/Los_Angeles', 'Pacific/Kiritimati'])('a phone in %s uses China\'s time', (zone) => {
  // Node applies a new `TZ` to dates from here on.
  process.env.TZ = zone
  const format = (time?: string | number | Date) => dayjs(time).format('YYYY-MM-DD HH:mm:ss')
  // Months count from 0, so this is 31 December 16:05 UTC. Eight hours later it is 00:05 on 1
  // January in China.
  const instant = Date.UTC(2026, 11, 31, 16, 5)
  for (const time of [
    instant, new Date(instant), '2026-12-31T16:05:00Z', '2026-12-31T11:05:00-05:00', '2027-01-01 00:05:00', '2027/1/1 0:05',
  ]) {
    expect(format(time)).toBe('2027-01-01 00:05:00')
    expect(dayjs(time).valueOf()).toBe(instant)
  }
  expect(Math.abs(dayjs().diff(Date.now()))).toBeLessThan(1000)

  // In Los Angeles, 02:30 doesn't exist on 8 March 2026, because summer time begins.
  const night = dayjs('2026-03-07 02:30').add(1, 'day')
  expect(night.format()).toBe('2026-03-08T02:30:00+08:00')
  expect(night.toISOString()).toBe('2026-03-07T18:30:00.000Z')
  const days = [
    night.startOf('week'), night.endOf('month'), night.startOf('day'), night.hour(9), night.month(1), night.subtract(3, 'hour'),
  ]
  expect(days.map(day => day.format('MM-DD HH:mm')))
    .toEqual(['03-08 00:00', '03-31 23:59', '03-08 00:00', '03-08 09:30', '02-08 02:30', '03-07 23:30'])
  expect([
    night.isSame('2026-03-08', 'day'), night.isBefore('2026-03-08 02:31'), night.diff('2026-02-08', 'month'),
    night.diff('2026-03-01', 'day'),
  ]).toEqual([true, true, 1, 7])
  // The phone number has 11 digits, but packed dates have 8 or 14. In the range, `-12:00` mustn't
  // pass for a time zone.
  for (const time of [null, NaN, '待定', '13800000001', '2026-12-28 09:00-12:00', 'Dec 5, 2026']) expect(dayjs(time).isValid()).toBe(false)
})
