/** What the phone keeps of the session and the user's context across restarts. */
import { md5 } from '@noble/hashes/legacy.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'
import type { UserInfo } from '@/api/account'
import type { HomePageConfig } from '@/api/homePage'
import type { Community, UserHouseInfo } from '@/api/house'
import type { ServiceMenu } from '@/api/service'
import { getStorage, removeStorage, setStorage, storageKeys } from '@/platform/storage'
import { appConstants } from '@/utils/appConstants'
import { decryptRecord, encryptRecord } from '@/utils/crypto/recordCipher'
import { asList, asRecord } from '@/utils/shapes'

const { storage } = appConstants

export function getLocalUserInfo(): Partial<UserInfo> {
  const stored = getStorage(storage.userInfo)
  if (typeof stored !== 'string') return asRecord(stored)
  try {
    return asRecord(JSON.parse(decryptRecord(stored)))
  } catch {
    return {}
  }
}

export const setLocalUserInfo = (user: Partial<UserInfo>) =>
  setStorage(storage.userInfo, encryptRecord(JSON.stringify(user)))

export const getLocalCurrentHouse = () => asRecord<UserHouseInfo>(getStorage(storage.currentHouse))
export const setLocalCurrentHouse = (house: Partial<UserHouseInfo>) => setStorage(storage.currentHouse, house)

/** Each user of the phone has a current community of their own, which outlives signing out. */
export function currentCommunityKey({ userId } = getLocalUserInfo()) {
  return userId ? bytesToHex(md5(utf8ToBytes(storage.currentCommunity + userId))) : ''
}

export const getLocalCurrentCommunity = () => asRecord<Community>(getStorage(currentCommunityKey()))
export const setLocalCurrentCommunity = (community: Partial<Community>) => setStorage(currentCommunityKey(), community)

/** An entry that a user has added to the home, with whose it is. */
export type OwnEntry = ServiceMenu & { owner?: string }

export const getLocalOwnEntries = () => asList<OwnEntry>(getStorage(storage.commonlyUsedList))
export const setLocalOwnEntries = (entries: OwnEntry[]) => setStorage(storage.commonlyUsedList, entries)

interface KeptSettings {
  searchHistoryList: ServiceMenu[]
  isOldMode: boolean
  homePageConfig: HomePageConfig
}

const settingsKey = 'storage_data'
const keptSettings = [appConstants.searchHistoryList, appConstants.isOldMode, appConstants.homePageConfig]
const readSettings = () => asRecord<KeptSettings>(getStorage(settingsKey))
const settingsAtStart = readSettings()

/** A setting as it was when the app started. */
export const getStorageData = <Key extends keyof KeptSettings>(key: Key): KeptSettings[Key] | '' => settingsAtStart[key] || ''

export function setStorageData<Key extends keyof KeptSettings>(key: Key, value: KeptSettings[Key]) {
  if (keptSettings.includes(key)) setStorage(settingsKey, { ...readSettings(), [key]: value })
}

/** Leaves nothing of a user on the phone: only what names another one stays, the rest it can learn again. */
export function forgetUser(user: Partial<UserInfo>) {
  const isAnothers = (key: string) => /^(draft|user):/.test(key)
    ? key.split(':')[1] !== user.userId
    : /^[\da-f]{32}$/.test(key) && key !== currentCommunityKey(user)
  const entries = getLocalOwnEntries().filter(({ owner }) => owner?.split(':')[0] !== user.userId)
  storageKeys().filter(key => key !== settingsKey && !isAnothers(key)).forEach(removeStorage)
  setLocalOwnEntries(entries)
}

/** Who needs large letters needs them signed out, too. */
export function clearLocalSession() {
  setStorage(storage.userInfo, {})
  removeStorage(storage.currentHouse)
  setStorage(settingsKey, { isOldMode: readSettings().isOldMode })
}
