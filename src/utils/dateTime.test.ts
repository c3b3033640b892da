/*
 * Checks the formats and the kinds of input: ten digits are seconds and thirteen are milliseconds,
 * as text or number.
 */
import { expect, test, vi } from 'vitest'
import { formatDateTime } from './dateTime'

// The rows with digits compare only the year, so they pass in every time zone.
test.each([
  ['2025-03-07 09:05:00', 'YYYY-MM-DD HH:mm', '2025-03-07 09:05'],
  ['2025-3-7', 'YY年M月D日', '25年3月7日'],
  ['1741309500', 'YYYY', '2025'],
  ['1741309500000', 'YYYY', '2025'],
  [1741309500, 'YYYY', '2025'],
  ['2025-03-07T09:05:00', 'HH:mm:ss', '09:05:00'],
])('%s in the format %s is %s', (value, format, text) => expect(formatDateTime(value, format)).toBe(text))

test('a text that isn\'t a date gives an empty text', () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  expect(formatDateTime('下周')).toBe('')
})
