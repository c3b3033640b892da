/*
 * Checks what `loadModule` does when a file can't be loaded: try again, show a message, ask, or
 * restart. The server's answer and the restart are mocked, while the dialogs are real and are read
 * through `modals` and `shownToast`. Each test sets `answer` before it loads, since that decides
 * whether the release counts as current, outdated or unknown.
 */
import { beforeEach, expect, test, vi } from 'vitest'

/**
 * Hoisted because `vi.mock` runs before the imports. Tests must change `answer` in place, as the
 * mock reads this same object at each request.
 */
const { restart, answer } = vi.hoisted(() => ({ restart: vi.fn(), answer: { newest: 'old.js', isLost: false } }))
vi.mock('./lifecycle', async original => ({ ...await original<object>(), restart }))
vi.mock('./http', () => ({
  http: () => ({ reply: answer.isLost ? Promise.reject(new Error('no line')) : Promise.resolve({ status: 200, text: answer.newest }) }),
}))
// The release counts as current if the server's text contains this name: "old.js" does, "new.js"
// doesn't.
document.head.innerHTML = '<meta name="screens" content="old.js">'

const missing = () => Promise.reject(new Error('no such file'))
/** A new copy of the modules in each test, because they remember earlier failures. */
let { modals, shownToast } = {} as typeof import('./dialogs')
let { loadModule, setIdleCheck } = {} as typeof import('./release')
beforeEach(async () => {
  vi.resetModules()
  ;({ modals, shownToast } = await import('./dialogs'))
  ;({ loadModule, setIdleCheck } = await import('./release'))
  Object.assign(answer, { newest: 'old.js', isLost: false })
})

test('if a file fails to load once, the app loads it again by itself', async () => {
  // The first call fails, the server still names "old.js", and so the second call delivers the
  // part.
  expect(await loadModule(vi.fn(async () => 'part').mockImplementationOnce(missing))).toBe('part')
  expect([modals.length, shownToast.value]).toEqual([0, undefined])
})

test.each<[name: string, earlier: object[], given: object, isIdle: boolean, shown: unknown[]]>([
  ['the first time, the user gets a message and can try again', [], {}, true, [0, 0, true]],
  ['the second time, the app asks whether it may restart', [{}], {}, true, [0, 1, false]],
  ['without a network, the user gets a message', [], { isLost: true }, true, [0, 0, true]],
  ['when the network is back, the app restarts at once if nothing gets lost', [{ isLost: true }], {}, true, [1, 0, false]],
  ['after a new release, the app restarts at once if nothing gets lost', [], { newest: 'new.js' }, true, [1, 0, false]],
  ['after a new release, the app asks first if something could get lost', [], { newest: 'new.js' }, false, [0, 1, false]],
])('when a file can\'t be loaded: %s', async (_case, earlier, given, isIdle, [restarts, questions, hasMessage]) => {
  setIdleCheck(() => isIdle)
  // Earlier failures leave their mark in the module. After `{}` it remembers a failure, so the
  // next one asks; after `isLost` it remembers the lost network, so the next one restarts without
  // a question.
  for (const failure of earlier) {
    Object.assign(answer, failure)
    await expect(loadModule(missing)).rejects.toThrow('no such file')
    // Otherwise the message of an earlier failure would be counted for the last one.
    shownToast.value = undefined
    answer.isLost = false
  }
  Object.assign(answer, given)
  await expect(loadModule(missing)).rejects.toThrow('no such file')
  // `loadModule` rejects without waiting for the restart or the question, so these may come a
  // little later.
  await vi.waitFor(() => expect([
    restart.mock.calls.length, modals.length, Boolean(shownToast.value),
  ]).toEqual([restarts, questions, hasMessage]))
  modals[0]?.answer({ confirm: false, content: '' })
})

test('if the user has left the page, nothing tells them that its file didn\'t load', async () => {
  // An outdated release would lead to a restart or a question if the page were still open.
  answer.newest = 'new.js'
  await expect(loadModule(missing, () => false)).rejects.toThrow('no such file')
  expect([restart.mock.calls.length, modals.length]).toEqual([0, 0])
})
