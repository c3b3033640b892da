/** The token of the session, and what ends with the session. */
import { ref, watch } from 'vue'
import { appEvents } from '@/platform/appEvents'
import type { HttpFailure, HttpTask } from '@/platform/http'
import { createCancelError } from './failures'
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

const running = new Set<HttpTask>()
export async function whileSignedIn(task: HttpTask) {
  running.add(task)
  try {
    return await task.reply
  } catch (error) {
    throw /abort/i.test((error as HttpFailure).errMsg) ? createCancelError() : error
  } finally {
    running.delete(task)
  }
}
/** After the end of a session, each of its calls would fail with the same message. */
export const endCalls = () => running.forEach(task => task.abort())
// The calls of a user end when the user signs out, but a guest's calls go on when the guest signs in.
watch([userNumber, token], ([now], [before, formerToken]) => void (now !== before && formerToken && endCalls()), { flush: 'sync' })

export const askToSignIn = (usedToken: string) => usedToken === token.value && appEvents.emitUntilHandled('sessionExpired')

/** The returned function rejects after the present user has signed out. */
export function forThisUser<Args extends unknown[], Answer>(act: (...args: Args) => Promise<Answer>) {
  const isSameUser = createUserCheck()
  return (...args: Args) => isSameUser() ? act(...args) : Promise.reject(createCancelError())
}

let signInAttempts = 0
/** If the user tries to sign in several times, all attempts except the latest reject. */
export const asLatestSignIn = <Args extends unknown[], Session>(signIn: (...args: Args) => Promise<Session>) => async (...args: Args) => {
  const attempt = ++signInAttempts
  const isSameUser = createUserCheck()
  const session = await signIn(...args)
  if (attempt !== signInAttempts || !isSameUser()) throw createCancelError()
  return session
}
