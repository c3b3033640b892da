/*
 * Checks both kinds of formulas, the list of tokens and the script, with the real interpreter,
 * which must be loaded before the first call.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { calculate } from './calculate'
import { loadInterpreter } from './scripts'

beforeAll(() => loadInterpreter({ formConfig: { ruleJs: ';' } }))

test.each([
  [{ explain: [1, 0, '+', { symbol: 'formData.days' }] }, 12],
  [{ explain: ['1', '2', '.', '5', '*', { symbol: 'formData.days' }], precision: 2 }, 25],
  [{ explain: [{ symbol: 'formData.pi' }], precision: 2 }, 3.14],
  [{ explain: [{ symbol: 'formData.less' }] }, -2],
  [{ explain: [{ symbol: 'formData.missing' }, '+', 1], precision: 2 }, NaN],
  [{ explain: ['('] }, NaN],
  [{ isPlus: true, jsCode: 'function execute(data) { return data.rows[?].count * 2 } // twice' }, 14],
  [{ isPlus: true, jsCode: 'function execute() { return "8 天" }' }, 8],
  [{ isPlus: true, jsCode: 'function execute() { return "8 天" }', precision: 1 }, NaN],
])('the formula %j gives %s', async (formula, result) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const record = { days: 2, pi: 3.14159, less: -2.9, rows: [{ count: 5 }, { count: 6 }, { count: 7 }] }
  // The 3 is the number of the row, counted from 1. So "[?]" becomes index 2, where `count` is 7,
  // and the script gives 14. `toBe` also accepts NaN as equal to NaN.
  expect(await calculate(formula, record, 3)).toBe(result)
})
