/*
 * Checks which differently written values count as the same, and how a record that was sent
 * compares with a listed one. The first comparison answers yes or no, the second "same", "other"
 * or "open".
 */
import { expect, it } from 'vitest'
import { compareRecords, isSameValue } from './sameValue'

const picture = 'https://files.example/cdn/a.png'
/**
 * This gives 194 hex digits, well above the 96 from which a text counts as encrypted.
 */
const cipher = (digit: string) => `04${digit.repeat(192)}`

// Addresses are compared without their query, so a new signature makes no difference, but a comma
// in it may start another file, as in the rows with a.png and b.png. "007" stays a text because of
// its leading zeros.
it.each([
  ['09:00:00', '09:00', true],
  ['2026-12-25 00:00:00', '2026-12-25', true],
  ['2026-12-25T09:30:00', '2026-12-25 09:30', true],
  ['09:00', '09:30', false],
  ['2026-12-28 13:00-14:00', '2026-12-28 13:00-17:00', false],
  ['2026-12-28 上午', '2026-12-28 下午', false],
  ['60.00', 60, true],
  [30.2084, '30.208400', true],
  ['007', 7, false],
  ['0', null, false],
  [false, '0', true],
  ['', undefined, true],
  ['1', '', false],
  [`${picture}?signature=1`, `${picture}?signature=2&expires=3`, true],
  [`${picture}?process=resize,w_200,h_0.5&signature=1`, `${picture}?process=resize,w_200,h_0.5&signature=2`, true],
  [`${picture}?signature=1,a.png`, `${picture}?signature=1,b.png`, false],
  [`${picture}?signature=1,${picture}`, `${picture},${picture}?signature=2`, true],
  [`${picture}?signature=1`, picture.replace('a.png', 'b.png'), false],
  ['/oss/quote.pdf?signature=1', '/oss/quote.pdf?signature=2', true],
  [`<p>加装电梯<img src="${picture}?a=1&amp;b=2"></p>`, `<p>加装电梯<img src="${picture}?a=2&amp;b=3"></p>`, true],
  [`<p>加装电梯<img src="${picture}?a=1"></p>`, `<p>不装电梯<img src="${picture}?a=1"></p>`, false],
  ['明天去吗？不去', '明天去吗？去', false],
  [cipher('a'), cipher('b'), true],
  [{ price: '8.0', tags: [], note: null }, { note: '', price: 8 }, true],
  [[{ count: 3 }], [{ count: 1 }], false],
])('tells whether %j and %j mean the same', (one, other, isSame) => {
  expect(isSameValue(one, other)).toBe(isSame)
})

// A value that only one side has leaves the verdict open, such as a remark where an empty one was
// sent. A single field that both have with different values is enough for "other", even if further
// fields are missing.
it.each([
  [{ babyName: '乐乐', babyGender: '0' }, 'same'],
  [{ babyName: '乐乐', babyGender: '1' }, 'other'],
  [{ babyName: '乐乐', babyGender: null }, 'open'],
  [{ babyName: '乐乐', babyGender: '0', remark: '对花生过敏' }, 'open'],
  [{ babyName: '朵朵' }, 'other'],
  [{}, 'open'],
])('compared with the record that was sent, a listed record with %j is "%s"', (row, verdict) => {
  const fields = ['babyName', 'babyGender', 'remark']
  expect(compareRecords({ babyName: '乐乐', babyGender: '0', remark: '' }, row, fields)).toBe(verdict)
})
