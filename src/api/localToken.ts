/** Stores the session's token on the phone, encrypted. */
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { decryptRecord, encryptRecord } from '@/utils/crypto/recordCipher'

const key = 'App-Token'

/** Reads the stored token. An earlier release stored it unencrypted, and this can read that too. */
export function getLocalToken() {
  const stored = getStorage(key)
  if (typeof stored !== 'string') return ''
  try {
    return stored && decryptRecord(stored)
  } catch {
    return stored
  }
}

/** The token that this browser tab has read or written last. */
let known = getLocalToken()
export function setLocalToken(token: string) {
  known = token
  if (token) setStorage(key, encryptRecord(token))
  else removeStorage(key)
}
/** Whether somebody has signed in or out in another browser tab. */
export const isTokenOfAnotherTab = () => getLocalToken() !== known
