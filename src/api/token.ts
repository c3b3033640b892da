/** The session's token, which every call to the service carries. */
import { ref } from 'vue'
import { getLocalToken, setLocalToken } from './localToken'

export const token = ref(getLocalToken())

export function setToken(value: string) {
  token.value = value
  setLocalToken(value)
}
