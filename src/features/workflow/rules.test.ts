/*
 * Checks how the rules of a form are decided and applied, without opening a page. A table of cases
 * feeds single conditions to `isConditionTrue`; the tests after it combine conditions, run lists
 * of rules through `simpleRules` and take nested layouts apart. `is` and `rule` build the text
 * conditions that the rule tests share. The last test puts a limit on the time of one run.
 */
import { expect, test } from 'vitest'
import type { FieldPerm, WflowFormRule, WflowRuleAction } from './api/wflowForm'
import { isConditionTrue } from './conditions'
import { flattenItems, mapItems } from './formItems'
import { simpleRules } from './rules'

const [ann, ben] = [{ id: '1', name: 'Ann' }, { id: '2', name: 'Ben' }]
const inMay = (day: string) => `2026-05-${day}`

// Each row has a field type, a value, the comparisons that must hold for it and those that must
// not. Missing values differ: `null` in a NumberInput counts as 0 for LT, GT_EQ and ranges but
// doesn't equal 0, while `undefined` in an AmountInput passes just NEQ and NIN. LT and GT on a
// DateTime include the day itself, and its IN needs both ends of the range.
test.each<[kind: string, value: unknown, trueFor: [compare: string, operand: unknown][], falseFor: [compare: string, operand: unknown][]]>([
  [
    'NumberInput', '12', [['GT', [10]], ['EQ', [12]], ['IN_EQ', [12, 20]], ['NIN', [12]]],
    [['IN', [12]], ['IN_NEQ', [12, 20]], ['IN_EQ', [12]], ['LT', ['x']]],
  ],
  ['NumberInput', null, [['LT', [1]], ['GT_EQ', [0]], ['IN_EQ', [0, 5]], ['NEQ', [0]]], [['GT', [0]], ['EQ', [0]]]],
  ['AmountInput', undefined, [['NEQ', [5]], ['NIN', [5]]], [['EQ', [5]], ['GT', [0]], ['LT', [9]], ['GT_EQ', [0]], ['IN', [5]]]],
  [
    'TextInput', 'on', [['EQ', ['on']], ['IN', ['off', 'on']], ['LIKE', 'button']],
    [['NEQ', ['on']], ['EQ', []], ['GT', ['a']], ['constructor', 'on']],
  ],
  ['Location', { name: 'Lake' }, [['EQ', [{ name: 'Lake' }]], ['NEQ', ['Lake']]], [['EQ', ['Lake']]]],
  ['MultipleSelect', ['a', 'b'], [['HS', ['b']], ['NHS', ['b', 'c']]], [['HS', []], ['NHS', ['a']]]],
  ['MultipleSelect', undefined, [], [['HS', ['a']], ['NHS', ['a']]]],
  [
    'UserPicker', [ann, ben], [['EQ', [ann]], ['NEQ', [ben]], ['IN', [ben, ann]], ['HS', [ben]], ['NHS', [{ id: '3' }]]],
    [['IN', [ann]], ['EQ', []], ['NEQ', []]],
  ],
  [
    'DateTime', inMay('01'), [['LT', [inMay('01')]], ['GT', [inMay('01')]], ['IN', [inMay('01'), inMay('02')]]],
    [['LT', ['2026-04-30']], ['GT', ['soon']], ['IN', [inMay('01')]]],
  ],
  ['DateTime', '2026', [['GT', ['2025']], ['LT', ['2026']]], [['GT', ['2027']]]],
  ['DateTimeRange', [inMay('01'), inMay('10')], [['HS', [inMay('10')]], ['NHS', [inMay('11')]]], [['NHS', [inMay('10')]]]],
  ['DateTimeRange', undefined, [], [['HS', [inMay('10')]], ['NHS', [inMay('10')]]]],
  ['TimePicker', '10:00', [], [['EQ', ['10:00']], ['NEQ', ['11:00']]]],
])('conditions on a %s with the value %j', (fieldType, value, trueFor, falseFor) => {
  // `fixed: true` makes `compareVal` hold the values themselves, not the id of another field.
  const decide = ([compare, compareVal]: [string, unknown]) =>
    isConditionTrue({ condition: { field: 'a', fieldType, compare, fixed: true, compareVal } }, { a: value })
  // Comparing the filtered lists, not single booleans, lets a failure show which comparisons went
  // wrong.
  expect([trueFor.filter(decide), falseFor.filter(decide)]).toEqual([trueFor, []])
})

const is = (field: string, value: unknown) =>
  ({ condition: { field, fieldType: 'TextInput', compare: 'EQ', fixed: true, compareVal: [value] } })
const rule = (field: string, value: unknown, then: WflowRuleAction[], other: WflowRuleAction[] = []): WflowFormRule =>
  ({ condition: is(field, value), action: { with: then, other } })

test('a condition can compare two fields, and conditions can be combined', () => {
  // With `fixed: false` the operand is a field's id: "b" stands for its value "x", which equals
  // that of `a`, and "c" stands for "y", which doesn't.
  const sameAs = (other: string) =>
    ({ condition: { field: 'a', fieldType: 'TextInput', compare: 'EQ', fixed: false, compareVal: [other] } })
  const record = { a: 'x', b: 'x', c: 'y' }
  expect([sameAs('b'), sameAs('c')].map(group => isConditionTrue(group, record))).toEqual([true, false])
  // `logic: true` needs all children and `false` needs one. Here `a` is "x" but `c` isn't, hence
  // false and then true.
  expect([true, false].map(logic => isConditionTrue({ logic, children: [is('a', 'x'), is('c', 'x')] }, record))).toEqual([false, true])
})

test('rules run in their order, and a field that shows again gets its first permission back', () => {
  // `b` starts read-only, so that showing it again can be told apart from making it editable.
  const first: Record<string, FieldPerm> = { a: 'E', b: 'R', c: 'E' }
  const apply = simpleRules([
    { action: {} } as WflowFormRule, // set up wrongly
    rule('a', 'x', [{ type: 'HIDE', targets: ['b', 'unknown'] }], [{ type: 'SHOW', targets: ['b'] }]),
    rule(
      'a', 'x', [{ type: 'UPDATE', targets: ['c'], value: 'filled' }, { type: 'DISABLE', targets: ['c'] }],
      [{ type: 'ENABLE', targets: ['c'] }],
    ),
    rule('c', 'filled', [{ type: 'ENABLE', targets: ['b'] }]),
  ], first)
  // The second rule hides `b`, the third fills `c` and then disables it, and the last one already
  // sees the new "filled" and makes `b` editable. The field "unknown" has no permission, so it
  // must not turn up in the result.
  const changed = apply({ record: { a: 'x' }, perms: first })
  expect(changed).toEqual({ record: { a: 'x', c: 'filled' }, perms: { a: 'E', b: 'E', c: 'R' } })
  // Now the `other` actions run: SHOW gives `b` its first "R" back, and ENABLE gives `c` its "E".
  expect(apply({ record: { a: '' }, perms: changed.perms }).perms).toEqual(first)
  const state = { record: { a: '' }, perms: first }
  // No action writes to the record here, so the very same object must come back, not an equal
  // copy.
  expect(apply(state).record).toBe(state.record)
})

test('layouts are replaced by their fields, and rules can name a table\'s columns', () => {
  const field = (id: string, name = 'TextInput', props = {}) => ({ id, name, title: id, perm: 'E' as const, props })
  const table = field('t', 'TableList', { columns: [field('column')] })
  const items = [field('s', 'SpanLayout', { items: [field('a'), field('r', 'SpanLayout', { items: [field('b')] })] }), table, null]
  // The columns stay inside their table here, whereas `mapItems` lists them after it. The `null`
  // item is skipped.
  expect(flattenItems(items).map(({ id }) => id)).toEqual(['a', 'b', 't'])
  expect([...mapItems(items).keys()]).toEqual(['a', 'b', 't', 'column'])
})

test('a hundred rules for a hundred fields run in less than 16 ms, so that typing stays smooth', () => {
  const ids = Array.from({ length: 100 }, (_, index) => `field${index}`)
  const perms = Object.fromEntries(ids.map(id => [id, 'E' as const]))
  // Each rule works on the same five fields, so one run carries out 100 actions with 500 targets,
  // and later rules override earlier ones.
  const apply = simpleRules(
    ids.map(id => rule(id, 'x', [{ type: 'HIDE', targets: ids.slice(0, 5) }], [{ type: 'SHOW', targets: ids.slice(0, 5) }])), perms,
  )
  const record = Object.fromEntries(ids.map(id => [id, 'x']))
  const times = Array.from({ length: 20 }, (_, keystroke) => {
    const start = performance.now()
    // A number in `field1` sends its rule to the `other` branch, so the five fields are shown and
    // then hidden again by the next rule.
    apply({ record: { ...record, field1: String(keystroke) }, perms })
    return performance.now() - start
  })
  // The fastest of the 20 runs counts, so a pause of the machine can't fail the test.
  expect(Math.min(...times)).toBeLessThan(16)
})
