/*
 * Checks how times and periods read in Chinese. The current moment is passed in, so the relative
 * texts don't depend on the day the tests run.
 */
import { expect, test } from 'vitest'
import { fullTime, formatPastTime, formatPeriod, formatTime } from './timeText'

/**
 * Months count from 0, so this is 28 December 2026, 00:30. Just after midnight, 23:50 is both 40
 * minutes ago and yesterday.
 */
const now = new Date(2026, 11, 28, 0, 30).getTime()

// The second time lies 90 seconds ahead and still reads "刚刚", because less than five minutes ahead
// is tolerated. At exactly 60 minutes, 23:30, the past form switches to the day.
test.each([
  ['2026-12-28 00:30:00', '刚刚', '今天 00:30'],
  ['2026-12-28 00:31:30', '刚刚', '今天 00:31'],
  ['2026-12-27 23:50:00', '40分钟前', '昨天 23:50'],
  ['2026-12-27 23:30:00', '昨天 23:30', '昨天 23:30'],
  ['2026-12-29 09:00:00', '明天 09:00', '明天 09:00'],
  ['2026-03-05T09:05:00', '3月5日 09:05', '3月5日 09:05'],
  ['2025-12-31 08:00:00', '2025年12月31日 08:00', '2025年12月31日 08:00'],
  ['2026-12-28', '今天', '今天'],
  ['2026-12-30 09:00-10:00', '12月30日 09:00–10:00', '12月30日 09:00–10:00'],
  ['2026-3-7 09:00 - 09:30', '3月7日 09:00–09:30', '3月7日 09:00–09:30'],
  ['2026-12-28 09:00-12:00(上午)', '2026-12-28 09:00-12:00(上午)', '2026-12-28 09:00-12:00(上午)'],
  ['待定', '待定', '待定'],
  [null, '', ''],
])('the time %s shows as "%s" if it has passed, and as "%s" if it is planned', (time, past, planned) => {
  expect([formatPastTime(time, now), formatTime(time, now)]).toEqual([past, planned])
})

// The end repeats its day only if it differs from the start's day, and two equal dates shrink to
// one.
test.each([
  ['2026-12-30 09:00:00', '2026-12-30 18:00:00', '12月30日 09:00–18:00'],
  ['2026-12-28 09:00:00', '2027-01-05 18:00:00', '今天 09:00 至 2027年1月5日 18:00'],
  ['2026-12-20', '2026-12-25', '12月20日 至 12月25日'],
  ['2026-12-20', '2026-12-20', '12月20日'],
  ['2026-12-30 09:00:00', undefined, '12月30日 09:00'],
])('from %s to %s is %s', (start, end, text) => expect(formatPeriod(start, end, now)).toBe(text))

test('a dated period names today and tomorrow by their dates', () => {
  expect(formatPeriod('2026-12-28 09:00:00', '2026-12-29 18:00:00', now, true)).toBe('12月28日 09:00 至 12月29日 18:00')
})

test('the full time of an order looks the same, whichever form the server uses', () => {
  expect([fullTime('2026-12-28T09:05:07'), fullTime('不详'), fullTime(undefined)]).toEqual(['2026-12-28 09:05:07', '不详', '—'])
})
