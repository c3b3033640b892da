import { expect, test, vi } from 'vitest'
import { isReplaced } from './release'

const { restart } = vi.hoisted(() => ({ restart: vi.fn() }))
vi.mock('./lifecycle', async original => ({ ...await original<object>(), restart }))
vi.mock('./http', () => ({ http: () => ({ reply: Promise.resolve({ status: 200, text: '' }) }) }))

test('a part that never comes has the app begin anew a few times, not at each tap', async () => {
  vi.stubGlobal('navigator', { ...navigator, userActivation: { isActive: true, hasBeenActive: true } })
  for (let tap = 0; tap < 9; tap++) {
    window.dispatchEvent(new Event('vite:preloadError'))
    await isReplaced()
  }
  expect(restart).toHaveBeenCalledTimes(3)
})
