import { onScopeDispose } from 'vue'
import { createEvents } from './events'
import { isInForeground, lifecycle } from './lifecycle'
import { wait } from './timers'

export const isConnected = () => navigator.onLine

export const network = createEvents<{
  change: (connected: boolean) => void
  /** The server can be reached again. */
  return: () => void
}>()
for (const name of ['online', 'offline']) window.addEventListener(name, () => network.emit('change', isConnected()))

export const onNetworkChange = (listener: (connected: boolean) => void) => onScopeDispose(network.on('change', listener))

const shortest = 1000
const longest = 30000
let pause = shortest
let isLost = false
let returnedAt = -Infinity
let endPause = () => {}
/** True while the app waits for the server. Calls that repeat by themselves can wait too. */
export const isServerLost = () => isLost

export async function awaitServer(isReached: () => Promise<boolean>) {
  if (isLost) return
  isLost = true
  if (performance.now() - returnedAt > 2 * longest) pause = shortest
  do {
    await Promise.race([wait(pause), new Promise<void>(resolve => (endPause = resolve))])
    pause = Math.min(pause * 2, longest)
  } while (!isInForeground() || !await isReached())
  isLost = false
  returnedAt = performance.now()
  network.emit('return')
}

function tryAtOnce() {
  pause = shortest
  endPause()
}
network.on('change', connected => void (connected && tryAtOnce()))
lifecycle.on('show', tryAtOnce)
