/** Reports when the app comes to the foreground, goes to the background or ends. */
import { createEvents } from './events'
import { nativePlugin } from './service'
import { wait } from './timers'

interface Lifecycle {
  show: () => void
  hide: () => void
  exit: () => void
  /** The running app was called up again, by a tapped notification for example. */
  newIntent: () => void
  /** The user has tapped the middle button of the shell's own tab bar. Most shells have no such bar. */
  tabBarMidButton: () => void
}

export const lifecycle = createEvents<Lifecycle>()
export const isInForeground = () => document.visibilityState !== 'hidden'

let cameBackAt = performance.now()
let isAway = false
lifecycle.on('show', () => {
  cameBackAt = performance.now()
  isAway = false
})
lifecycle.on('hide', () => void (isAway = true))
/** The time since the user came to the app, in ms; 0 while they are in another app. */
export const timeInApp = () => isAway ? 0 : performance.now() - cameBackAt

/** Settles when the user is back from another app, or after `ms` if the user hasn't left the app. */
export function untilUserReturns(ms = 8000) {
  let markBack = () => {}
  const back = new Promise<void>(resolve => (markBack = resolve))
  const forget = lifecycle.on('show', markBack)
  return Promise.race([back, wait(ms).then(() => timeInApp() ? undefined : back)]).finally(forget)
}

/** Waits for the answer of another app. Returns nothing if the user comes back without an answer or never left the app. */
export const awaitOtherApp = <Answer>(call: Promise<Answer>) => Promise.race([call, untilUserReturns().then(() => wait(1000))])

const backKey = nativePlugin('App')
/** Listens to the phone's back key. Only the native shell on Android reports it. */
export const onBackKey = (press: () => unknown) => void backKey?.addListener('backButton', press)
/** Leaves the app, like the back key on the first page. */
export const leaveApp = () => backKey ? void backKey.minimizeApp().catch(() => {}) : history.back()

/** The address with which the app has started. */
export const startAddress = location.hash
/** Restarts the app with the same pages. */
export const restart = () => location.reload()

let runningWork = 0
/** While this work runs, the app doesn't restart without asking. */
export function blockRestart<Result>(work: Promise<Result>) {
  runningWork++
  const done = () => void runningWork--
  work.then(done, done)
  return work
}
export const isRestartBlocked = () => runningWork > 0

document.addEventListener('visibilitychange', () => lifecycle.emit(isInForeground() ? 'show' : 'hide'))
window.addEventListener('pagehide', ({ persisted }) => void (persisted || lifecycle.emit('exit')))

const shell = nativePlugin('Shell')
for (const name of ['newIntent', 'tabBarMidButton'] as const) shell?.addListener(name, () => lifecycle.emit(name))
