/*
 * Runs real scripts in the interpreter's worker and checks what comes back: changed arguments, an
 * answer, or neither. The worker is loaded once and shared, and calls go through one queue, so the
 * tests await each result. The later tests try scripts that look for the app's globals, tamper
 * with prototypes or never end. The last one counts on a script text that no earlier test has
 * used.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { callScript, changesOf, loadInterpreter } from './scripts'

beforeAll(async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  // Any `ruleJs` that isn't empty makes `loadInterpreter` start the worker; this one does nothing.
  await loadInterpreter({ formConfig: { ruleJs: ';' } })
})

const run = (body: string, record: object = {}) => callScript(['record'], body, [record])

test('a script changes its arguments, and if it fails halfway, its changes so far stay', async () => {
  // 3 + 4.5 gives a sum of 7.5, and twice that is the answer 15.
  expect(await run(
    'record.sum = record.rows.reduce(function (sum, row) { return sum + row.price }, 0); return record.sum * 2',
    { rows: [{ price: 3 }, { price: 4.5 }] },
  ))
    .toEqual({ args: [{ rows: [{ price: 3 }, { price: 4.5 }], sum: 7.5 }], answer: 15 })
  const before = { a: 1, b: 2, none: NaN }
  const { args: [after], answer } = await run('record.a = "one"; delete record.b; missing()', before)
  // `missing()` throws after both changes, so they are kept but there is no answer. `none` isn't
  // listed as changed, because NaN is left out on both sides of the comparison.
  expect([changesOf(before, after as typeof before), answer]).toEqual([{ a: 'one', b: undefined }, undefined])
  // As `null`, `none` would count as 0 and `0 > -1` would be true; left out, it is undefined and
  // the answer is false.
  expect([await run('return record.none > -1', before), await run('this is no script')]).toMatchObject([{ answer: false }, {}])
})

test('a script can neither reach nor block the app', async () => {
  const outside = [
    'window', 'self', 'postMessage', 'document', 'fetch', 'localStorage', 'process', 'require', 'importScripts', 'XMLHttpRequest',
    'setTimeout',
  ]
  const everywhere = outside.map(name => `typeof ${name}`).join('+" "+')
  for (const way of ['record', '[]', '(function(){})', 'Promise', 'record.constructor']) {
    // The constructor of a constructor is `Function`, which would compile its text in the global
    // scope. Each way there must end at a scope without these names.
    const { answer } = await run(`return ${way}.constructor.constructor(${JSON.stringify(`return ${everywhere}`)})()`)
    expect(answer, way).toBe(outside.map(() => 'undefined').join(' '))
  }
  const { args: [after] } = await run(`
    Object.defineProperty(record, "__proto__", { value: { admin: true }, enumerable: true })
    Object.prototype.admin = Array.prototype.admin = true
  `)
  // `Object.assign` would follow an own "__proto__" key in `after`; the two fresh literals show
  // that the app's own prototypes are untouched.
  expect([Object.assign({}, after), {}, []].map(value => 'admin' in value)).toEqual([false, false, false])
  for (const kind of ['record', 'Array.prototype', 'Object.prototype']) {
    expect((await run(`${kind}.toJSON = function () { return 7 }`, { kept: 1 })).args, kind).toEqual([{ kept: 1 }])
  }

  let turns = 0
  // This timer runs on the app's thread, so it stands still whenever a script blocks that thread.
  const clock = setInterval(() => turns++, 20)
  const endless = [
    'while (true) {}', 'return new Array(4294967295).indexOf(1)', 'return /^(a+)+$/.test("a".repeat(50) + "b")',
    'return Array(100001).join("1").split("")', 'return Array(1e6).join("长")',
    'record.toJSON = function () { while (true) {} }', '(function again() { again() })()',
    'var all = []; while (true) all.push({ all: all })',
  ]
  for (const body of endless) expect((await run(body, { kept: 1 })).answer, body).toBeUndefined()
  clearInterval(clock)
  // More than 50 turns of 20 ms mean that the thread stayed free for over a second in all.
  expect(turns).toBeGreaterThan(50)
  expect((await run('return 1 + 1')).answer).toBe(2)
})

test('a script that was stopped three times isn\'t run any more', async () => {
  // Stops are counted by the script's text, so this loop has to differ from `while (true) {}`
  // above to start at zero.
  const runEndless = () => run('while (record) {}')
  const ended = vi.spyOn(Worker.prototype, 'terminate')
  for (let time = 0; time < 3; time++) await runEndless()
  expect(ended, 'the interpreter must stop the loop by itself, since `terminate` can\'t do so in every browser').not.toHaveBeenCalled()
  const asked = vi.spyOn(Worker.prototype, 'postMessage')
  // The fourth call gets its arguments back as they were, without a message to the worker.
  expect(await runEndless()).toEqual({ args: [{}] })
  expect(asked).not.toHaveBeenCalled()
})
