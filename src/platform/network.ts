import { onScopeDispose } from 'vue'
import { createEvents } from './events'
import { isInForeground, lifecycle } from './lifecycle'
import { wait } from './timers'

export const isConnected = () => navigator.onLine

export const network = createEvents<{
  change: (connected: boolean) => void
  /**
   * The lost calls can be sent again. `wasOutage` is false if the server has answered other calls meanwhile. Without `mustReloadPage`, only
   * data that has failed to load is loaded again.
   */
  return: (wasOutage: boolean, mustReloadPage: boolean) => void
}>()
for (const name of ['online', 'offline']) window.addEventListener(name, () => network.emit('change', isConnected()))

export const onNetworkChange = (listener: (connected: boolean) => void) => onScopeDispose(network.on('change', listener))

const shortest = 1000
const longest = 30000
let pause = shortest
let isLost = false
let wasOffline = false
let mustReloadPage = false
let isLastCallAnswered = true
let returnedAt = -Infinity
let endPause = () => {}
/** True after a lost call, until the app tries again. Calls that repeat by themselves can wait too, if two of them in a row were lost. */
export const isServerLost = () => isLost
/** Resolves when the app tries again. The result is false if the server has answered other calls meanwhile. */
export const awaitReturn = () => new Promise<boolean>((resolve) => {
  const stopListening = network.on('return', (wasOutage) => {
    stopListening()
    resolve(wasOutage)
  })
})
export const noteAnswer = () => void (isLastCallAnswered = true)

/**
 * Call this after each lost call. The lost calls are sent again after a pause, even if the server answers others, because otherwise the app
 * would send a call that is always lost again and again without a break. With `isPageAffected`, the whole page then loads again.
 */
export async function awaitServer(isReached: () => Promise<boolean>, isPageAffected: boolean) {
  isLastCallAnswered = false
  wasOffline ||= !isConnected()
  mustReloadPage ||= isPageAffected
  if (isLost) return
  isLost = true
  if (performance.now() - returnedAt > 2 * longest) pause = shortest
  let failedChecks = 0
  while (!await isBackAfterPause(isReached)) failedChecks++
  isLost = false
  returnedAt = performance.now()
  // A single failed check proves nothing, because perhaps only that call's service is down.
  const wasOutage = wasOffline || failedChecks > 1
  const isPageOutdated = wasOutage || mustReloadPage
  wasOffline = mustReloadPage = false
  network.emit('return', wasOutage, isPageOutdated)
}

async function isBackAfterPause(isReached: () => Promise<boolean>) {
  do {
    await Promise.race([wait(pause), new Promise<void>(resolve => (endPause = resolve))])
    pause = Math.min(pause * 2, longest)
  } while (!isInForeground())
  return isLastCallAnswered || isReached()
}

function tryAtOnce() {
  pause = shortest
  endPause()
}
network.on('change', connected => void (connected && tryAtOnce()))
lifecycle.on('show', tryAtOnce)
