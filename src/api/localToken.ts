/** The session's token as the phone keeps it: encrypted. */
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { decryptRecord, encryptRecord } from '@/utils/crypto/recordCipher'

const key = 'App-Token'

/** A token from before it was stored encrypted still counts. */
export function getLocalToken() {
  const stored = getStorage(key)
  if (typeof stored !== 'string') return ''
  try {
    return stored && decryptRecord(stored)
  } catch {
    return stored
  }
}

export const setLocalToken = (token: string) => token ? setStorage(key, encryptRecord(token)) : removeStorage(key)
