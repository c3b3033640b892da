/*
 * Checks how amounts are read, added up and shown, including prices that are words or ranges.
 */
import { expect, test } from 'vitest'
import { amountIn, sumMoney, toMoney, toPrice, toYuan } from './money'

// 1.005 * 100 is slightly less than 100.5 in JavaScript, and rounding to cents puts that right.
test('amounts have two decimals, and sums are exact', () => {
  expect([toMoney('12.5'), toMoney(undefined), toMoney('x'), toYuan(1.005 * 100)]).toEqual(['12.50', '0.00', '0.00', '¥100.50'])
  expect(sumMoney(['0.1', 0.2, 286.4, null])).toBe(286.7)
})

// Of the two texts, `toYuan` gives the first, with two decimals, and `toPrice` the second, with
// the digits as typed.
test.each([
  ['128', 128, '¥128.00', '¥128'], ['¥128', 128, '¥128.00', '¥128'], [' ￥ 1,280.50 ', 1280.5, '¥1280.50', '¥1280.50'],
  ['128元', 128, '¥128.00', '¥128'], [0, 0, '¥0.00', '¥0'], ['面议', undefined, '面议', '面议'], ['', undefined, '¥0.00', ''],
  ['80-120元', undefined, '80-120元', '80-120元'], ['¥88起', undefined, '¥88起', '¥88起'],
])('the price %j has the amount %s, and shows as %s or %s', (price, amount, ...texts) => {
  expect([amountIn(price), toYuan(price), toPrice(price)]).toEqual([amount, ...texts])
})
