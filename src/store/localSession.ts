/*
 * Reads and writes the session data that the phone keeps between two starts, and decides what a
 * sign-out or a deleted account removes. The readers turn missing or malformed values into empty
 * records or lists, so the store can start with them. Loading the module already has effects: it
 * compares the hash stored with the user to that of the current token, clears the session if they
 * differ, and then takes a snapshot of the settings.
 */
import { md5 } from '@noble/hashes/legacy.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'
import type { UserInfo } from '@/api/account'
import { completeHomePageConfig, type HomePageConfig } from '@/api/homePage'
import type { Community, UserHouseInfo } from '@/api/house'
import { setLocalToken } from '@/api/localToken'
import type { ServiceFace, ServiceMenu } from '@/api/service'
import { token } from '@/api/token'
import { deleteUserFiles } from '@/platform/phoneFiles'
import { getStorage, removeStorage, setStorage, storageKeys } from '@/platform/storage'
import { appConstants } from '@/utils/appConstants'
import { decryptRecord, encryptRecord } from '@/utils/crypto/recordCipher'
import { asList, asRecord } from '@/utils/shapes'

const { storage } = appConstants

/**
 * Text is taken for cipher text. Other values are used as they are, such as the plain `{}` that
 * `clearLocalSession` stores. Text that can't be decrypted or parsed counts as no user.
 */
export function getLocalUserInfo(): Partial<UserInfo> {
  const stored = getStorage(storage.userInfo)
  if (typeof stored !== 'string') return asRecord(stored)
  try {
    return asRecord(JSON.parse(decryptRecord(stored)))
  } catch {
    return {}
  }
}

const hash = (text: string) => bytesToHex(md5(utf8ToBytes(text)))

/** The hash of the token shows to which session the stored user belongs. */
const sessionKey = 'sessionOfUser'
/**
 * Set the token first, because the hash written here is that of the token at this moment.
 */
export function setLocalUserInfo(user: Partial<UserInfo>) {
  setStorage(storage.userInfo, encryptRecord(JSON.stringify(user)))
  setStorage(sessionKey, hash(token.value))
}

export const getLocalCurrentHouse = () => asRecord<UserHouseInfo>(getStorage(storage.currentHouse))
export const setLocalCurrentHouse = (house: Partial<UserHouseInfo>) => setStorage(storage.currentHouse, house)

/**
 * By default this reads the stored user at every call, so the community getters and setters follow
 * whoever was stored last. `forgetUser` recognises these keys by the 32 hexadecimal digits of the
 * hash.
 */
function currentCommunityKey({ userId } = getLocalUserInfo()) {
  return userId ? hash(storage.currentCommunity + userId) : ''
}

export const getLocalCurrentCommunity = () => asRecord<Community>(getStorage(currentCommunityKey()))
export const setLocalCurrentCommunity = (community: Partial<Community>) => setStorage(currentCommunityKey(), community)

/** `owner` has the form `userId:communityId`. */
type OwnEntry = ServiceMenu & { owner?: string }

export const getLocalOwnEntries = () => asList<OwnEntry>(getStorage(storage.commonlyUsedList))
/**
 * The list holds the entries of several users and communities and is replaced as a whole, so pass
 * the others' entries too.
 */
export const setLocalOwnEntries = (entries: OwnEntry[]) => setStorage(storage.commonlyUsedList, entries)

export interface LastHome {
  menus: ServiceMenu[]
  config: HomePageConfig
  services: ServiceFace[]
}

const lastHomesKey = (userId: string) => `user:${userId}:homes`
const getLastHomes = (userId: string) => asList<Partial<LastHome> & { communityId: string }>(getStorage(lastHomesKey(userId)))

/**
 * A part that was not stored stays undefined, so the caller can tell it from an empty list.
 */
export function getLastHome(userId: string, communityId: string): Partial<LastHome> {
  const { menus, config, services } = asRecord<LastHome>(getLastHomes(userId).find(home => home.communityId === communityId))
  return {
    menus: menus && asList(menus),
    config: config && completeHomePageConfig(config),
    services: services && asList(services),
  }
}

/**
 * The latest home comes first and three are kept. With A, B and C stored, storing D leaves D, A,
 * B, while storing B again gives B, A, C.
 */
export function storeLastHome(userId: string, communityId: string, home: Partial<LastHome>) {
  const others = getLastHomes(userId).filter(home => home.communityId !== communityId)
  setStorage(lastHomesKey(userId), [{ ...home, communityId }, ...others].slice(0, 3))
}

interface KeptSettings {
  searchHistoryList: ServiceMenu[]
  isOldMode: boolean
}

const settingsKey = 'storage_data'
/**
 * `setStorageData` silently ignores a setting that isn't listed here.
 */
const keptSettings = [appConstants.searchHistoryList, appConstants.isOldMode]
const readSettings = () => asRecord<KeptSettings>(getStorage(settingsKey))
// If the app closed before a new user's data had loaded, the phone contains the previous user's data, which is removed here.
if (getStorage(sessionKey) && getStorage(sessionKey) !== hash(token.value)) clearLocalSession()
/**
 * This has to follow the check above, or the snapshot would still contain the previous user's
 * search history.
 */
const settingsAtStart = readSettings()

/** Returns a setting as it was when the app started. */
export const getStorageData = <Key extends keyof KeptSettings>(key: Key): KeptSettings[Key] | '' => settingsAtStart[key] || ''

/**
 * Merges into the record as it is stored now, because the snapshot from the start would undo later
 * changes.
 */
export function setStorageData<Key extends keyof KeptSettings>(key: Key, value: KeptSettings[Key]) {
  if (keptSettings.includes(key)) setStorage(settingsKey, { ...readSettings(), [key]: value })
}

/**
 * For example, `user:7:homes` gives `7`, and a key of another form gives undefined.
 */
const ownerInKey = (key: string) => /^(?:draft|user|paymentPasswordReminderShown):([^:]*)/.exec(key)?.[1]
function ownerInRecord(record: unknown) {
  const { userId, user, owner } = asRecord<{ userId: string, user: string, owner: string }>(record)
  return userId ?? user ?? owner?.split(':')[0]
}

/** The data of other users must stay, because there may be no copy of it. */
export function forgetUser({ userId }: Partial<UserInfo>) {
  function belongsToUser(key: string, value: unknown) {
    if (key === settingsKey) return false
    // Keys of this form come from `currentCommunityKey`.
    if (/^[\da-f]{32}$/.test(key)) return key === currentCommunityKey({ userId })
    const owner = ownerInKey(key) ?? ownerInRecord(value)
    // A record without a user's id counts as this user's record.
    return owner === undefined ? typeof value === 'object' && !Array.isArray(value) : owner === userId
  }
  // A list without an owner in its key may mix the records of several users. If its owners are 7,
  // 8 and 7, forgetting user 7 leaves the one of user 8, and the key goes once no other record is
  // left.
  for (const key of storageKeys()) {
    const value = getStorage(key)
    const othersRecords = Array.isArray(value) && !ownerInKey(key) ? value.filter(record => ownerInRecord(record) !== userId) : undefined
    if (belongsToUser(key, value) || othersRecords?.length === 0) removeStorage(key)
    else if (othersRecords) setStorage(key, othersRecords)
  }
  void deleteUserFiles(`user:${userId}:`)
  setLocalToken('')
  // The loop finds no owner in the encrypted user and leaves it, so it is overwritten here.
  setLocalUserInfo({})
}

/**
 * Replaces the settings with `isOldMode` alone and leaves the token, the last homes, the own
 * entries and the communities as they are. The check above calls this while the module loads, so
 * the constants it uses have to be declared before that check.
 */
export function clearLocalSession() {
  setStorage(storage.userInfo, {})
  removeStorage(storage.currentHouse)
  removeStorage(storage.neighborhood)
  setStorage(settingsKey, { isOldMode: readSettings().isOldMode })
}
