/*
 * Runs scripts through the real interpreter to check what they can change, reach and use up. The
 * calls share the count of stopped scripts, which is kept by body, so the last test needs a body
 * that no other test uses.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { callScript, changesOf, loadScripts } from './scripts'

beforeAll(async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  // Any `ruleJs` is enough to load the interpreter. Without it, each call would throw and count as
  // stopped.
  await loadScripts({ formConfig: { ruleJs: ';' } })
})

const run = (body: string, record: object = {}) => callScript(['record'], body, [record])

test('a script works on what it is given, and what it did before it failed stays', () => {
  expect(run('record.sum = record.rows.reduce(function (sum, row) { return sum + row.price }, 0); return record.sum * 2', { rows: [{ price: 3 }, { price: 4.5 }] }))
    .toEqual({ args: [{ rows: [{ price: 3 }, { price: 4.5 }], sum: 7.5 }], answer: 15 })
  const before = { a: 1, b: 2, none: NaN }
  const { args: [after], answer } = run('record.a = "one"; delete record.b; missing()', before)
  // A deleted key is reported as undefined, so that assigning the changes clears it. `none` is no
  // change, because NaN and a missing value compare as equal.
  expect([changesOf(before, after as typeof before), answer]).toEqual([{ a: 'one', b: undefined }, undefined])
  // NaN arrives as undefined, and `undefined > -1` is false. As null it would count as 0, and the
  // answer would be true.
  expect([run('return record.none > -1', before), run('this is no script')]).toMatchObject([{ answer: false }, {}])
})

test('nothing of the app can be reached or held up', () => {
  const outside = ['window', 'document', 'fetch', 'localStorage', 'process', 'require', 'importScripts', 'XMLHttpRequest', 'setTimeout']
  const everywhere = outside.map(name => `typeof ${name}`).join('+" "+')
  for (const way of ['record', '[]', '(function(){})', 'Promise', 'record.constructor']) {
    // The constructor of a constructor is `Function`, which runs its code in the global scope.
    // That scope is the interpreter's own and has none of these names.
    expect(run(`return ${way}.constructor.constructor(${JSON.stringify(`return ${everywhere}`)})()`).answer, way).toBe(outside.map(() => 'undefined').join(' '))
  }
  // The script makes "__proto__" an own key, which `Object.assign` would turn into a prototype. It
  // is dropped when the answer is parsed.
  const { args: [after] } = run('Object.defineProperty(record, "__proto__", { value: { admin: true }, enumerable: true }); Object.prototype.admin = Array.prototype.admin = true')
  expect([Object.assign({}, after), {}, []].map(value => 'admin' in value)).toEqual([false, false, false])

  const began = Date.now()
  const endless = [
    'while (true) {}', 'try { while (true) {} } finally { while (true) {} }', 'return /^(a+)+$/.test("a".repeat(50) + "b")',
    'record.toJSON = function () { while (true) {} }', '(function again() { again() })()', 'var all = []; while (true) all.push({ all: all })',
  ]
  for (const body of endless) expect(run(body, { kept: 1 }).answer, body).toBeUndefined()
  // Six scripts at 250 ms each come to 1500 ms, which leaves room for a slow machine.
  expect(Date.now() - began).toBeLessThan(6000)
  expect(run('return 1 + 1').answer).toBe(2)
})

test('a script that had to be stopped again and again takes no more time', () => {
  const hold = () => run('while (record) {}')
  // Three stops reach `mostStops`. From then on `callScript` returns the arguments without running
  // the body, so twenty calls take less than a single limit of 250 ms.
  for (let time = 0; time < 3; time++) hold()
  const began = Date.now()
  for (let time = 0; time < 20; time++) expect(hold()).toEqual({ args: [{}] })
  expect(Date.now() - began).toBeLessThan(200)
})
