import { beforeEach, expect, test, vi } from 'vitest'
import { getLocalToken, setToken } from '@/api/token'
import {
  clearLocalSession, getLocalCurrentCommunity, getLocalUserInfo, setLocalCurrentCommunity, setLocalUserInfo, setStorageData,
} from './localSession'

const mei = { userId: '1', nickName: '王晓梅', phonenumber: '13800000001' }
const chen = { userId: '2', nickName: '陈建国' }

beforeEach(() => localStorage.clear())

test('the token and the user are kept, unreadable for others, until they sign out', () => {
  setToken('a.token')
  setLocalUserInfo(mei)
  expect(JSON.stringify({ ...localStorage })).not.toMatch(/a\.token|王晓梅|13800000001/)
  expect([getLocalToken(), getLocalUserInfo()]).toEqual(['a.token', mei])
  setToken('')
  clearLocalSession()
  expect([getLocalToken(), getLocalUserInfo()]).toEqual(['', {}])
})

test('what an earlier version or a broken store left doesn\'t stop the start', () => {
  localStorage.setItem('App-Token', '"plain.token"')
  localStorage.setItem('userInfo', '"no cipher text"')
  expect([getLocalToken(), getLocalUserInfo()]).toEqual(['plain.token', {}])
})

test('each user of the phone finds their own community again', () => {
  setLocalUserInfo(mei)
  setLocalCurrentCommunity({ id: '101' })
  clearLocalSession()
  setLocalUserInfo(chen)
  expect(getLocalCurrentCommunity()).toEqual({})
  setLocalCurrentCommunity({ id: '102' })
  setLocalUserInfo(mei)
  expect(getLocalCurrentCommunity()).toEqual({ id: '101' })
})

test('a setting counts from the next start', async () => {
  setStorageData('isOldMode', true)
  setStorageData('searchHistoryList', [])
  vi.resetModules()
  const { getStorageData } = await import('./localSession')
  expect([getStorageData('isOldMode'), getStorageData('homePageConfig')]).toEqual([true, ''])
})
