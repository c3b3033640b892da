import { expect, it } from 'vitest'
import { isSameValue } from './sameValue'

const picture = 'https://files.example/cdn/a.png'
const cipher = (digit: string) => `04${digit.repeat(192)}`

it.each([
  ['09:00:00', '09:00', true],
  ['2026-12-25 00:00:00', '2026-12-25', true],
  ['2026-12-25T09:30:00', '2026-12-25 09:30', true],
  ['09:00', '09:30', false],
  ['60.00', 60, true],
  [30.2084, '30.208400', true],
  ['007', 7, false],
  [0, null, true],
  ['', undefined, true],
  [false, '0', true],
  ['1', '', false],
  [`${picture}?signature=1`, `${picture}?signature=2&expires=3`, true],
  [`${picture}?signature=1,${picture}`, `${picture},${picture}?signature=2`, true],
  [`${picture}?signature=1`, picture.replace('a.png', 'b.png'), false],
  [cipher('a'), cipher('b'), true],
  [{ price: '8.0', tags: [], note: null }, { note: '', price: 8 }, true],
  [[{ count: 3 }], [{ count: 1 }], false],
])('tells whether %j and %j mean the same', (one, other, isSame) => {
  expect(isSameValue(one, other)).toBe(isSame)
})
