/*
 * Checks how data from the server is made uniform before the app uses it. `readSettings` turns the
 * different ways to write yes and no into booleans, and `withNumbers` turns the texts of number
 * fields into numbers.
 */
import { expect, test } from 'vitest'
import { readSettings } from './designed'
import { withNumbers } from './formItems'

test('the server may write a setting as true, 1 or "Y", but the values in rules stay as it has sent them', () => {
  const settings = (yes: unknown, no: unknown) => ({
    items: [{ id: 7, props: { required: yes, isPlus: no, jsCode: null, columns: [{ props: { required: no } }] } }],
    rules: [{ condition: { fixed: yes, compareVal: [0, '0', null] }, action: { with: [{ type: 'UPDATE', value: 0 }], other: null } }],
  })
  const read = readSettings(settings(true, false))
  // `jsCode` was `null` and is gone, just like `other` below, but the `null` inside the list of
  // `compareVal` stays.
  expect(read.items[0].props).toEqual({ required: true, isPlus: false, columns: [{ props: { required: false } }] })
  expect(read.rules[0]).toEqual({
    condition: { fixed: true, compareVal: [0, '0', null] }, action: { with: [{ type: 'UPDATE', value: 0 }] },
  })
  // Every other spelling must give the same result as plain booleans.
  for (const [yes, no] of [[1, 0], ['1', '0'], ['true', 'false'], ['Y', '']]) expect(readSettings(settings(yes, no))).toEqual(read)
})

test('the texts in number fields become numbers, even in the rows of a table', () => {
  const field = (id: string, name: string, props = {}) => ({ id, name, title: id, perm: 'E' as const, props })
  const items = [
    field('sum', 'AmountInput'), field('code', 'TextInput'), field('none', 'NumberInput'),
    field('rows', 'TableList', { columns: [field('price', 'AmountInput')] }),
  ]
  const record = { sum: '60.50', code: '007', none: '', rows: [{ price: '3' }, null], more: '1' }
  // Empty text becomes `null`, the row that is `null` disappears, and "more" stays a text because
  // no field has that id.
  expect(withNumbers(items, record)).toEqual({ sum: 60.5, code: '007', none: null, rows: [{ price: 3 }], more: '1' })
  // The record passed in must stay unchanged.
  expect(record.sum).toBe('60.50')
})
