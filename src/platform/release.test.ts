import { beforeEach, expect, test, vi } from 'vitest'
import { modals, shownToast } from './dialogs'
import { loadModule, setIdleCheck } from './release'

const { restart, answer } = vi.hoisted(() => ({ restart: vi.fn(), answer: { newest: 'old.js', isLost: false } }))
vi.mock('./lifecycle', async original => ({ ...await original<object>(), restart }))
vi.mock('./http', () => ({
  http: () => ({ reply: answer.isLost ? Promise.reject(new Error('no line')) : Promise.resolve({ status: 200, text: answer.newest }) }),
}))
document.head.innerHTML = '<meta name="screens" content="old.js">'

const missing = () => Promise.reject(new Error('no such file'))
beforeEach(() => {
  restart.mockClear()
  shownToast.value = undefined
  Object.assign(answer, { newest: 'old.js', isLost: false })
})

test('what has failed by chance comes by itself', async () => {
  expect(await loadModule(vi.fn(async () => 'part').mockImplementationOnce(missing))).toBe('part')
  expect([modals.length, shownToast.value]).toEqual([0, undefined])
})

test.each([
  ['without a line they read why', { isLost: true }, true, [0, 0, true]],
  ['they can try again', {}, true, [0, 0, true]],
  ['where that doesn\'t help the app asks before it begins anew', {}, true, [0, 1, false]],
  ['a newer release starts at once where nothing is under way', { newest: 'new.js' }, true, [1, 0, false]],
  ['and asks whoever is using a page', { newest: 'new.js' }, false, [0, 1, false]],
])('who waits for a part that doesn\'t come: %s', async (_case, given, isIdle, [starts, questions, isTold]) => {
  Object.assign(answer, given)
  setIdleCheck(() => isIdle)
  await expect(loadModule(missing)).rejects.toThrow('no such file')
  await vi.waitFor(() => expect([
    restart.mock.calls.length, modals.length, Boolean(shownToast.value),
  ]).toEqual([starts, questions, isTold]))
  modals[0]?.answer({ confirm: false, content: '' })
})

test('who has turned to something else hears nothing of it', async () => {
  answer.newest = 'new.js'
  await expect(loadModule(missing, () => false)).rejects.toThrow('no such file')
  expect([restart.mock.calls.length, modals.length]).toEqual([0, 0])
})
