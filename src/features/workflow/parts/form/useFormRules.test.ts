/*
 * Tests the simple rules without a page, on a form of three text fields. `openForm` runs the rules
 * in an effect scope of its own, and the tests change the returned refs as a user or a reload
 * would. The rules run in watchers, so each check after a change waits for `nextTick`.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import type { FieldPerm, FormRecord, WflowFormItem, WflowFormRule } from '@/features/workflow/api/wflowForm'
import { useFormRules } from './useFormRules'

const is = (field: string, value: string) =>
  ({ condition: { field, fieldType: 'TextInput', compare: 'EQ', fixed: true, compareVal: [value] } })
const write = (target: string, value: string) => [{ type: 'UPDATE' as const, targets: [target], value }]

const formOf = (perm: FieldPerm): WflowFormItem[] => ['a', 'b', 'c'].map(id => ({ id, name: 'TextInput', title: id, perm }))
function openForm(rules: WflowFormRule[], perm: FieldPerm = 'E') {
  const items = ref(formOf(perm))
  const record = ref<FormRecord>({})
  const scope = effectScope()
  scope.run(() => useFormRules(items, () => ({ ruleType: 'SIMPLE', rules }), record))
  // Stops the watchers, so that they don't run on into the next test.
  onTestFinished(() => scope.stop())
  return { items, record }
}

// The rule about `b` stands before the one that fills `b`, so `c` can be hidden only if the rules
// start over.
test('a rule that fills a field makes the rules about this field run again', async () => {
  const { items, record } = openForm([
    { condition: is('b', 'gone'), action: { with: [{ type: 'HIDE', targets: ['c'] }], other: [{ type: 'SHOW', targets: ['c'] }] } },
    { condition: is('a', 'go'), action: { with: write('b', 'gone') } },
  ])
  record.value.a = 'go'
  await nextTick()
  expect([record.value.b, items.value[2].perm]).toEqual(['gone', 'H'])
  Object.assign(record.value, { a: '', b: '' })
  await nextTick()
  expect(items.value[2].perm).toBe('E')
})

// The rule turns "ping" into "pong" and anything else into "ping", so no turn leaves the record as
// it was.
test('rules that change a field without end are stopped, and the form still works', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const { record } = openForm([{ condition: is('a', 'ping'), action: { with: write('a', 'pong'), other: write('a', 'ping') } }])
  for (const text of ['first', 'second']) {
    record.value.b = text
    await nextTick()
    expect(record.value.b).toBe(text)
  }
  expect(warn.mock.calls.length).toBeLessThan(5)
  expect(warn).toHaveBeenCalledWith(expect.stringContaining('were stopped'))
})

test('a rule that shows a field gives it the permission from the latest definition of the form', async () => {
  const rule = { condition: is('a', ''), action: { other: [{ type: 'SHOW' as const, targets: ['b'] }] } }
  const { items } = openForm([rule], 'R')
  expect(items.value[1].perm).toBe('R')
  // A new array counts as a new definition, whose permissions replace the remembered "R".
  items.value = formOf('E')
  await nextTick()
  expect(items.value[1].perm).toBe('E')
})
