/** The session's token, which every call to the service carries. The phone keeps it encrypted. */
import { ref } from 'vue'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { decryptRecord, encryptRecord } from '@/utils/crypto/recordCipher'

const tokenKey = 'App-Token'

/** A token from before it was stored encrypted still counts. */
export function getLocalToken() {
  const stored = getStorage(tokenKey)
  if (typeof stored !== 'string') return ''
  try {
    return stored && decryptRecord(stored)
  } catch {
    return stored
  }
}

export const token = ref(getLocalToken())

export function setToken(value: string) {
  token.value = value
  if (value) setStorage(tokenKey, encryptRecord(value))
  else removeStorage(tokenKey)
}
