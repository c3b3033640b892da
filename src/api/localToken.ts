/** The session's token as the phone keeps it: encrypted. */
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { decryptRecord, encryptRecord } from '@/utils/crypto/recordCipher'

const key = 'App-Token'

/** It also reads a token that an earlier release stored unencrypted. */
export function getLocalToken() {
  const stored = getStorage(key)
  if (typeof stored !== 'string') return ''
  try {
    return stored && decryptRecord(stored)
  } catch {
    return stored
  }
}

/** As this tab of the browser has read or written it last. */
let known = getLocalToken()
export function setLocalToken(token: string) {
  known = token
  if (token) setStorage(key, encryptRecord(token))
  else removeStorage(key)
}
/** Whether somebody has signed in or out in another browser tab. */
export const isTokenOfAnotherTab = () => getLocalToken() !== known
