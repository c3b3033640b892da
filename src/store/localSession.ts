/** What the phone keeps of the session and the user's context across restarts. */
import { md5 } from '@noble/hashes/legacy.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'
import type { UserInfo } from '@/api/account'
import type { HomePageConfig } from '@/api/homePage'
import type { Community, UserHouseInfo } from '@/api/house'
import type { ServiceMenu } from '@/api/service'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { appConstants } from '@/utils/appConstants'
import { decryptRecord, encryptRecord } from '@/utils/crypto/recordCipher'

const { storage } = appConstants

export function getLocalUserInfo(): Partial<UserInfo> {
  const stored = getStorage<string | Partial<UserInfo>>(storage.userInfo)
  if (typeof stored !== 'string') return stored
  try {
    return JSON.parse(decryptRecord(stored))
  } catch {
    return {}
  }
}

export const setLocalUserInfo = (user: Partial<UserInfo>) =>
  setStorage(storage.userInfo, encryptRecord(JSON.stringify(user)))

export const getLocalCurrentHouse = () => getStorage<Partial<UserHouseInfo>>(storage.currentHouse)
export const setLocalCurrentHouse = (house: Partial<UserHouseInfo>) => setStorage(storage.currentHouse, house)

/** Each user of the phone has a current community of their own, which outlives signing out. */
export function currentCommunityKey() {
  const { userId } = getLocalUserInfo()
  return userId ? bytesToHex(md5(utf8ToBytes(storage.currentCommunity + userId))) : ''
}

export const getLocalCurrentCommunity = () => getStorage<Partial<Community>>(currentCommunityKey()) || {}
export const setLocalCurrentCommunity = (community: Partial<Community>) => setStorage(currentCommunityKey(), community)

export const setLocalCommonlyUsedList = (list: ServiceMenu[]) => setStorage(storage.commonlyUsedList, list)

interface KeptSettings {
  searchHistoryList: ServiceMenu[]
  isOldMode: boolean
  homePageConfig: HomePageConfig
}

const settingsKey = 'storage_data'
const keptSettings = [appConstants.searchHistoryList, appConstants.isOldMode, appConstants.homePageConfig]
const readSettings = () => getStorage<Partial<KeptSettings>>(settingsKey) || {}
const settingsAtStart = readSettings()

/** A setting as it was when the app started. */
export const getStorageData = <Key extends keyof KeptSettings>(key: Key): KeptSettings[Key] | '' => settingsAtStart[key] || ''

export function setStorageData<Key extends keyof KeptSettings>(key: Key, value: KeptSettings[Key]) {
  if (keptSettings.includes(key)) setStorage(settingsKey, { ...readSettings(), [key]: value })
}

export function clearLocalSession() {
  setStorage(storage.userInfo, {})
  removeStorage(storage.currentHouse)
  removeStorage(settingsKey)
}
