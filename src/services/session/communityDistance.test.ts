/*
 * Checks how the app picks a community from the user's position, and when it asks or keeps quiet.
 * Each test calls start(), which loads fresh modules and a signed-in store, while localStorage
 * lasts until the next test, so a second start() within a test acts like a restart of the app. The
 * tests then change what `locate` gives and read the open questions from `openModals`.
 */
import { waitFor } from '@testing-library/dom'
import { beforeEach, expect, test, vi } from 'vitest'
import { tokenOf } from '~/sandbox/world'
import type { Position } from '@/platform/position'
import './communityDistance' // loaded here, so that the first test doesn't reach its time limit

const riverside = { longitude: 120.2103, latitude: 30.2084 }
const garden = { longitude: 120.2241, latitude: 30.2019 }

/**
 * The modules are imported after the reset, because a test must share the store, position and
 * dialogs with the newly loaded service. Imports at the top of the file would give older
 * instances.
 */
async function start() {
  vi.resetModules()
  const { matchNearestCommunity } = await import('./communityDistance')
  const { store } = await import('@/store')
  const { position } = await import('@/platform/position')
  const { modals, shownToast } = await import('@/platform/dialogs')
  const locate = vi.fn(async (): Promise<Position> => riverside)
  position.replace({ isOn: async () => true, openSettings: async () => {}, locate })
  store.SET_token(tokenOf('13800000004'))
  return { match: matchNearestCommunity, store, locate, openModals: modals, shownToast }
}

beforeEach(() => localStorage.clear())

test('the app chooses the nearest community by itself, and offers a nearer one only once a day', async () => {
  const { match, store, locate, openModals } = await start()
  await Promise.all([match(), match()])
  expect(store.communityName).toBe('江畔云庭')
  // The test doesn't assume how often one run locates. If both calls had run with one search each,
  // the count here would be 2, and 3 after the next match() instead of the expected 4.
  const locateCalls = locate.mock.calls.length

  store.SET_currentCommunity({ ...store.currentCommunity, id: '101' })
  await match()
  expect(locate).toHaveBeenCalledTimes(locateCalls * 2)
  expect(openModals).toEqual([])

  locate.mockResolvedValue(garden)
  // Not awaited yet, because match() ends only after the question has its answer.
  const matched = match()
  await waitFor(() => expect(openModals[0]?.options.text).toBe('当前位置离 金桂花园 更近，是否切换到 金桂花园？'))
  openModals[0].answer({ confirm: false, content: '' })
  await matched
  await match()
  expect(openModals).toEqual([])
  expect(store.communityName).toBe('江畔云庭')
})

test('if the position is unknown, the app offers the list of communities, but only once until its next start', async () => {
  const { match, locate, openModals, shownToast } = await start()
  locate.mockRejectedValue(new Error('denied'))
  await match()
  expect(openModals.map(({ options }) => options.text)).toEqual(['无法获取定位权限，无法自动匹配附近小区，是否手动选择？'])
  expect(shownToast.value?.text).toBe('获取定位失败，请检查定位权限')
  // The position would work now, but the app has given up and its question is still open, so
  // `locate` stays at one call.
  locate.mockResolvedValue(riverside)
  await match()
  expect(locate).toHaveBeenCalledOnce()
})

test('with a rough position, the app offers a newcomer the list of communities, and nobody else another community', async () => {
  const { match, store, locate, openModals } = await start()
  locate.mockResolvedValue({ ...garden, accuracy: 2000 })
  await match()
  await waitFor(() => expect(openModals[0]?.options.text).toBe('定位不够精确，无法自动匹配附近小区，是否手动选择？'))
  expect(store.currentCommunity).toEqual({})

  const resident = await start()
  await resident.store.ensureAccount()
  resident.store.SET_currentCommunity({ id: '101' })
  resident.locate.mockResolvedValue({ ...garden, accuracy: 2000 })
  await resident.match()
  expect(resident.openModals).toEqual([])
  // The rough position didn't make the app give up for this user, so an accurate one still leads
  // to the question.
  resident.locate.mockResolvedValue({ ...garden, accuracy: 30 })
  void resident.match()
  await waitFor(() => expect(resident.openModals[0]?.options.text).toMatch('是否切换到 金桂花园'))
})

test('in the native shell, who has a community and refuses their position sees one question, and none at the next start', async () => {
  vi.stubGlobal('Capacitor', {})
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Linux; Android 14')
  // Both rounds share localStorage but not the modules, so the second is quiet only if the refusal
  // outlasts a restart.
  for (const questions of [['定位权限申请'], []]) {
    const { match, store, openModals } = await start()
    const { permissions } = await import('@/platform/permissions')
    permissions.replace({ request: async () => 'never', openSettings: async () => {} })
    await store.ensureAccount()
    store.SET_currentCommunity({ id: '101' })
    await match()
    expect(openModals.map(({ options }) => options.title)).toEqual(questions)
  }
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

test('no community is chosen if the user isn\'t signed in, or signs out meanwhile', async () => {
  const { match, store, locate } = await start()
  store.SET_token('')
  await match()
  expect(locate).not.toHaveBeenCalled()

  store.SET_token(tokenOf('13800000004'))
  // The user signs out while the position is being found, so the result has to be dropped.
  locate.mockImplementation(async () => {
    store.SET_token('')
    return riverside
  })
  await match()
  expect(locate).toHaveBeenCalled()
  expect(store.currentCommunity).toEqual({})
})
