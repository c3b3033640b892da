/*
 * Checks what the phone keeps of a session and what a sign-out removes, working on the browser's
 * own storage. Some values are read while their modules load, so a test that imitates a restart
 * calls `vi.resetModules()` and imports the module again. The storage is emptied before each test,
 * but the token in memory is not, so the tests set it themselves where it matters.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { getLocalToken } from '@/api/localToken'
import type { ServiceMenu } from '@/api/service'
import { setToken } from '@/api/token'
import { setStorage } from '@/platform/storage'
import {
  clearLocalSession, getLocalCurrentCommunity, getLocalUserInfo, setLocalCurrentCommunity, setLocalUserInfo, setStorageData,
} from './localSession'

const mei = { userId: '1', nickName: '王晓梅', phonenumber: '13800000001' }
const chen = { userId: '2', nickName: '陈建国' }

beforeEach(() => {
  localStorage.clear()
  sessionStorage.clear()
})

test('the phone stores the token and the user encrypted, until the user signs out', () => {
  setToken('a.token')
  setLocalUserInfo(mei)
  // Spreading `localStorage` copies its entries into a plain object, so the pattern is matched
  // against the stored keys and values together.
  expect(JSON.stringify({ ...localStorage })).not.toMatch(/a\.token|王晓梅|13800000001/)
  expect([getLocalToken(), getLocalUserInfo()]).toEqual(['a.token', mei])
  setToken('')
  clearLocalSession()
  expect([getLocalToken(), getLocalUserInfo()]).toEqual(['', {}])
})

test('the app still reads a token that an earlier version stored without encryption', () => {
  localStorage.setItem('App-Token', '"plain.token"')
  expect(getLocalToken()).toBe('plain.token')
})

/**
 * These values are valid JSON of the wrong shape: text that is no cipher text, a number, lists,
 * and records whose fields have the wrong type.
 */
const oddValues = [null, '"no cipher text"', 7, [null], {}, { homePageConfig: null, searchHistoryList: null }, {
  homePageConfig: { bizAppHomePageThemeVo: null, commonModuleList: null, moduleMenuList: 'x' },
  searchHistoryList: { 0: 1 }, isOldMode: 'yes',
}]
test.each(oddValues)('the app starts even if all stored values are %j', async (value) => {
  for (const key of ['App-Token', 'userInfo', 'currentHouse', 'neighborhood', 'commonlyUsedList', 'storage_data', '']) {
    localStorage.setItem(key, JSON.stringify(value))
  }
  // The store reads the phone's data while its modules load, so they have to load again after the
  // odd values are in place.
  vi.resetModules()
  const { store } = await import('.')
  const { homePageConfig: home } = store
  const lists = [store.commonlyUsedList, store.searchHistoryList, home.moduleMenuList, home.secondModuleList, home.bannerList]
  expect(lists.every(Array.isArray)).toBe(true)
  expect([home.bizAppHomePageThemeVo.fontColor, store.userInfo.userId, store.communityId]).toEqual(['#333333', undefined, ''])
})

test('each user of the phone finds their own community again', () => {
  setLocalUserInfo(mei)
  setLocalCurrentCommunity({ id: '101' })
  // This empties the stored user but leaves the community, whose key is made from the user's id.
  clearLocalSession()
  setLocalUserInfo(chen)
  expect(getLocalCurrentCommunity()).toEqual({})
  setLocalCurrentCommunity({ id: '102' })
  setLocalUserInfo(mei)
  expect(getLocalCurrentCommunity()).toEqual({ id: '101' })
})

test('a changed setting is read at the next start', async () => {
  setStorageData('isOldMode', true)
  // Both settings share one stored record, so this second write must not drop the first.
  setStorageData('searchHistoryList', [])
  vi.resetModules()
  const { getStorageData } = await import('./localSession')
  expect(getStorageData('isOldMode')).toBe(true)
})

test('after a sign-out the letters stay large, but the search history is gone', async () => {
  setStorageData('isOldMode', true)
  setStorageData('searchHistoryList', [{ menuName: '保洁' } as ServiceMenu])
  clearLocalSession()
  vi.resetModules()
  const { store } = await import('.')
  expect([store.isOldMode, store.searchHistoryList]).toEqual([true, []])
})

test('if the storage is full, a new user stays signed in until the app closes, and the previous user\'s token is removed', async () => {
  setToken('of.the.former.user')
  // `localStorage` and `sessionStorage` share this prototype, so both refuse the write and the new
  // values can live in memory only.
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  setToken('a.token')
  setLocalUserInfo(mei)
  expect([getLocalToken(), getLocalUserInfo()]).toEqual(['a.token', mei])
  vi.restoreAllMocks()
  // A token left here would bring the former user back at the next start.
  expect(localStorage.getItem('App-Token')).toBeNull()
  setToken('')
  expect(getLocalToken()).toBe('')
})

test('what a full disk refuses survives a reload, until another browser tab stores a newer value', async () => {
  const payments = async () => {
    // Loading the module again drops its memory, as a reload does, while the browser's storage
    // stays.
    vi.resetModules()
    return (await import('@/platform/storage')).getStorage('payments')
  }
  const { setItem } = Storage.prototype
  setStorage('payments', ['old'])
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(function (this: Storage, key, value) {
    if (this === localStorage) throw new DOMException('full', 'QuotaExceededError')
    setItem.call(this, key, value)
  })
  setStorage('payments', ['new'])
  vi.restoreAllMocks()
  expect(await payments()).toEqual(['new'])

  localStorage.setItem('payments', '["newest"]')
  // A browser sends this event only to the other tabs, so the test has to send it itself.
  window.dispatchEvent(new StorageEvent('storage', { key: 'payments' }))
  expect(await payments()).toEqual(['newest'])
})
