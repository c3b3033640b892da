/** The session's token, which every call to the server carries. */
import { ref } from 'vue'
import { getLocalToken, setLocalToken } from './localToken'

export const token = ref(getLocalToken())

/** This number grows each time somebody signs in or out, so the app can notice that the user has changed. */
export const userNumber = ref(0)

/** Signs in another user. An empty token signs the user out. */
export function setToken(value: string) {
  userNumber.value++
  renewToken(value)
}

/** Stores a new token for the same user. */
export function renewToken(value: string) {
  token.value = value
  setLocalToken(value)
}

/** Returns a function that tells later whether the same user is still signed in. */
export function createUserCheck() {
  const numberBefore = userNumber.value
  return () => userNumber.value === numberBefore
}
