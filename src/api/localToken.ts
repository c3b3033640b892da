/** Stores the session's token on the phone, encrypted. */
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { decryptRecord, encryptRecord } from '@/utils/crypto/recordCipher'

const key = 'App-Token'

/** Reads the stored token. Earlier releases stored the token without encryption. */
export function getLocalToken() {
  const stored = getStorage(key)
  if (typeof stored !== 'string') return ''
  try {
    return stored && decryptRecord(stored)
  } catch {
    return stored
  }
}

/** The token with which this browser tab works. */
let latestToken = getLocalToken()
export function setLocalToken(token: string) {
  latestToken = token
  if (token) setStorage(key, encryptRecord(token))
  else removeStorage(key)
}
/** Whether somebody has signed in or out in another browser tab. */
export const isTokenOfAnotherTab = () => getLocalToken() !== latestToken
