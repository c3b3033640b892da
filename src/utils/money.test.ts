import { expect, test } from 'vitest'
import { sumMoney, toMoney, toYuan } from './money'

test('amounts are written to the cent, and add up as on paper', () => {
  expect([toMoney('12.5'), toMoney(undefined), toMoney('x'), toYuan(1.005 * 100)]).toEqual(['12.50', '0.00', '0.00', '¥100.50'])
  expect(sumMoney(['0.1', 0.2, 286.4, null])).toBe(286.7)
})
