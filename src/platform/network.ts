import { onScopeDispose } from 'vue'
import { createEvents } from './events'
import { isInForeground, lifecycle } from './lifecycle'
import { wait } from './timers'

export const isConnected = () => navigator.onLine

export const network = createEvents<{
  change: (connected: boolean) => void
  /** The lost calls can be sent again. `wasOutage` is false if only some calls were lost, so that only their data is missing. */
  return: (wasOutage: boolean) => void
}>()
for (const name of ['online', 'offline']) window.addEventListener(name, () => network.emit('change', isConnected()))

export const onNetworkChange = (listener: (connected: boolean) => void) => onScopeDispose(network.on('change', listener))

const shortest = 1000
const longest = 30000
let pause = shortest
let isLost = false
let mustReloadAll = false
let isLastCallAnswered = true
let returnedAt = -Infinity
let endPause = () => {}
/** True after a lost call, until the app tries again. Calls that repeat by themselves can wait too, if two of them in a row were lost. */
export const isServerLost = () => isLost
/** Resolves when the app tries again. The result is false if only some calls were lost. */
export const awaitReturn = () => new Promise<boolean>((resolve) => {
  const stopListening = network.on('return', (wasOutage) => {
    stopListening()
    resolve(wasOutage)
  })
})
/** The next return then counts as the end of an outage. */
export const reloadAllOnReturn = () => void (mustReloadAll = true)
export const noteAnswer = () => void (isLastCallAnswered = true)

/**
 * Call this after each lost call. The lost calls are sent again after a pause, even if the server answers others, because otherwise the app
 * would repeat a call that is always lost without a break.
 */
export async function awaitServer(isReached: () => Promise<boolean>) {
  isLastCallAnswered = false
  mustReloadAll ||= !isConnected()
  if (isLost) return
  isLost = true
  if (performance.now() - returnedAt > 2 * longest) pause = shortest
  let failedChecks = 0
  while (!await isBackAfterPause(isReached)) failedChecks++
  isLost = false
  returnedAt = performance.now()
  // A single failed check proves nothing, because perhaps only that call's service is down.
  const wasOutage = mustReloadAll || failedChecks > 1
  mustReloadAll = false
  network.emit('return', wasOutage)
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
