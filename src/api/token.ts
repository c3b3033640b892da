import { ref } from 'vue'
import { getLocalToken, setLocalToken } from './localToken'

export const token = ref(getLocalToken())

/** The number grows each time somebody signs in or out. */
export const userNumber = ref(0)

/** An empty token signs the user out. */
export function setToken(value: string) {
  userNumber.value++
  renewToken(value)
}

/** Stores a new token for the same user. */
export function renewToken(value: string) {
  token.value = value
  setLocalToken(value)
}

export function createUserCheck() {
  const numberBefore = userNumber.value
  return () => userNumber.value === numberBefore
}
