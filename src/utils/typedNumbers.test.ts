/*
 * Checks which typed texts become a number and which give an empty text, since their digits alone
 * would mislead.
 */
import { expect, test } from 'vitest'
import { typedMoney } from './money'
import { typedNumber } from './typedNumbers'

test.each([
  ['12。5', '12.5'], ['12，5', '12.5'], ['１２．５０', '12.50'], ['1，200.00', '1200.00'], ['¥1,280,000元', '1280000'], ['0，125', '0.125'],
  ['-1', '-1'], ['1.2.3', '1.23'], ['12。', '12.'], ['面议', ''], ['1e3', ''], ['12元5角', ''],
  ['80-120', ''], ['80～120', ''], ['80-', '80'],
])('the typed text %j becomes %j', (typed, number) => expect(typedNumber(typed)).toBe(number))

test('an amount has two decimals at most', () => {
  // Surplus decimals are cut off, not rounded, and a minus sign is dropped.
  expect(['。5', '12，345', '12.345', '-3', '9'].map(typedMoney)).toEqual(['0.5', '12345', '12.34', '3', '9'])
})
