/** The session's token, which every call to the service carries. */
import { md5 } from '@noble/hashes/legacy.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'
import { ref } from 'vue'
import { getLocalToken, setLocalToken } from './localToken'

export const token = ref(getLocalToken())

/** A service may give who signs in again the token that they had. */
let sessions = 0

export function setToken(value: string) {
  sessions++
  token.value = value
  setLocalToken(value)
}

/** Tells one session from the next, and doesn't give it away; nothing for a guest. */
export const markSession = () => token.value && bytesToHex(md5(utf8ToBytes(token.value))).slice(0, 12)

/** For what waits before it acts: tells later whether whoever began it is still there. */
export function createUserCheck() {
  const own = sessions
  return () => sessions === own
}
