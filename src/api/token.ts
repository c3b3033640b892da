/** The session's token, which every call to the service carries. */
import { ref } from 'vue'
import { getLocalToken, setLocalToken } from './localToken'

export const token = ref(getLocalToken())

/** Another number than before: somebody else has signed in, or the user has signed out. */
export const userNumber = ref(0)

/** Whoever was signed in is so no more; without a token nobody is. */
export function setToken(value: string) {
  userNumber.value++
  renewToken(value)
}

/** The same user goes on with another session. */
export function renewToken(value: string) {
  token.value = value
  setLocalToken(value)
}

/** For what waits before it acts: tells later whether whoever began it is still there. */
export function createUserCheck() {
  const own = userNumber.value
  return () => userNumber.value === own
}
