import { expect, test, vi } from 'vitest'
import { formatDateTime, formatTimestamp } from './dateTime'

test.each([
  ['2025-03-07 09:05:00', 'yyyy-mm-dd hh:MM', '2025-03-07 09:05'],
  ['2025-3-7', 'yy年m月d日', '25年03月07日'],
  ['1741309500', 'yyyy', '2025'],
  ['1741309500000', 'yyyy', '2025'],
  [1741309500, 'yyyy', '2025'],
  ['2025-03-07T09:05:00', 'h:M:s', '09:05:00'],
])('%s written as %s is %s', (value, format, text) => expect(formatDateTime(value, format)).toBe(text))

test('what is no date is an empty text', () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  expect([formatDateTime('下周'), formatTimestamp('下周'), formatTimestamp()]).toEqual(['', '', ''])
})
