import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { decryptRecord, encryptRecord } from '@/utils/crypto/recordCipher'

const key = 'App-Token'

/** Earlier releases stored the token without encryption. */
export function getLocalToken() {
  const stored = getStorage(key)
  if (typeof stored !== 'string') return ''
  try {
    return stored && decryptRecord(stored)
  } catch {
    return stored
  }
}

let latestToken = getLocalToken()
export function setLocalToken(token: string) {
  latestToken = token
  if (token) setStorage(key, encryptRecord(token))
  else removeStorage(key)
}

/** Returns the token once after another browser tab has changed it. The token is empty if the user has signed out there. */
export function takeTokenOfAnotherTab() {
  const token = getLocalToken()
  if (token === latestToken) return undefined
  latestToken = token
  return token
}
