import { expect, test, vi } from 'vitest'
import { tokenOf } from '~/sandbox/world'
import { openApp, signIn } from '~/test/app'
import { sandbox } from '~/test/sandbox'
import { store } from '.'

test('each user finds their own community again, also after a restart', async () => {
  await openApp()
  await signIn('13800000004')
  store.SET_currentCommunity(sandbox.world.communities[3])
  await signIn('13800000002')
  expect(store.communityName).toBe('江畔云庭')
  await signIn('13800000004')
  expect(store.communityName).toBe('翠湖新邨')

  // All modules that load after this belong to the restarted app, so this test needs a file of its own.
  vi.resetModules()
  const restarted = (await import('.')).store
  expect([restarted.token, restarted.userInfo.nickName, restarted.communityName]).toEqual([tokenOf('13800000004'), '周明', '翠湖新邨'])
  expect(JSON.stringify(localStorage)).not.toMatch(/13800000004|周明/)
})
