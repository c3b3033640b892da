/** Knows whether the phone is connected, and when lost calls can be sent again. */
import { onScopeDispose } from 'vue'
import { createEvents } from './events'
import { isInForeground, lifecycle } from './lifecycle'
import { wait } from './timers'

export const isConnected = () => navigator.onLine

export const network = createEvents<{
  change: (connected: boolean) => void
  /**
   * The lost calls can be sent again. If one of them fails, the user gets no message. `wasOutage` is false if the server has answered other
   * calls meanwhile. Without `isPageOutdated`, only data that has failed to load is loaded again.
   */
  return: (wasOutage: boolean, isPageOutdated: boolean) => void
}>()
for (const name of ['online', 'offline']) window.addEventListener(name, () => network.emit('change', isConnected()))

export const onNetworkChange = (listener: (connected: boolean) => void) => onScopeDispose(network.on('change', listener))

const shortest = 1000
const longest = 30000
let pause = shortest
let isLost = false
let wasOffline = false
let isPageOutdated = false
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
export const noteServerAnswer = () => void (isLastCallAnswered = true)
/** Call this before `awaitServer` if the page may have gone on without the lost answer. The whole page then loads again. */
export const noteOutdatedPage = () => void (isPageOutdated = true)

/**
 * Call this after each lost call. The lost calls are sent again after a pause, even if the server answers others, because otherwise the app
 * would send a call that is always lost again and again without a break. `quietly` hides the failures of what then loads again.
 */
export async function awaitServer(isReached: () => Promise<boolean>, quietly: (load: () => unknown) => unknown) {
  isLastCallAnswered = false
  wasOffline ||= !isConnected()
  if (isLost) return
  isLost = true
  if (performance.now() - returnedAt > 2 * longest) pause = shortest
  let failedChecks = 0
  while (!await isBackAfterPause(isReached)) failedChecks++
  isLost = false
  returnedAt = performance.now()
  // A single failed check proves nothing, because perhaps only that call's service is down.
  const wasOutage = wasOffline || failedChecks > 1
  isPageOutdated ||= wasOutage
  quietly(() => network.emit('return', wasOutage, isPageOutdated))
  wasOffline = isPageOutdated = false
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
