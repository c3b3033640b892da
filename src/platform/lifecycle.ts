/** The app's own life: it comes to the foreground, goes to the background and ends. */
import { createEvents } from './events'
import { nativePlugin } from './service'
import { wait } from './timers'

interface Lifecycle {
  show: () => void
  hide: () => void
  exit: () => void
  /** The running app was called up again, by a tapped notification for example. */
  newIntent: () => void
  /** Only a shell with a tab bar of its own has this button. */
  tabBarMidButton: () => void
}

export const lifecycle = createEvents<Lifecycle>()
export const isInForeground = () => document.visibilityState !== 'hidden'

let cameAt = performance.now()
let isAway = false
lifecycle.on('show', () => {
  cameAt = performance.now()
  isAway = false
})
lifecycle.on('hide', () => void (isAway = true))
/** For how long the user has been in the app since they last came to it, in ms; 0 while they are elsewhere. */
export const timeInApp = () => isAway ? 0 : performance.now() - cameAt

/** Settles when the user is back from another app, or hasn't left. A slow phone takes its time to open one. */
export function untilUserReturns(ms = 8000) {
  let hear = () => {}
  const back = new Promise<void>(resolve => (hear = resolve))
  const forget = lifecycle.on('show', hear)
  return Promise.race([back, wait(ms).then(() => timeInApp() ? undefined : back)]).finally(forget)
}

/** The answer of another app. Some never give one: then nothing, soon after the user is back. */
export const awaitOtherApp = <Answer>(call: Promise<Answer>) => Promise.race([call, untilUserReturns().then(() => wait(1000))])

const backKey = nativePlugin('App')
/** The phone's back key, where the phone hands it over: only a native shell on Android does. */
export const onBackKey = (press: () => unknown) => void backKey?.addListener('backButton', press)
/** Leaves the app as that key does at its first page. */
export const leaveApp = () => backKey ? void backKey.minimizeApp().catch(() => {}) : history.back()

/** Where this run of the app began. */
export const startAddress = location.hash
/** Starts the app anew, with the pages that are open. */
export const restart = () => location.reload()

let held = 0
/** While this runs, the app doesn't start anew without asking. */
export function holdRestart<Result>(work: Promise<Result>) {
  held++
  const done = () => void held--
  work.then(done, done)
  return work
}
export const isRestartHeld = () => held > 0

document.addEventListener('visibilitychange', () => lifecycle.emit(isInForeground() ? 'show' : 'hide'))
window.addEventListener('pagehide', ({ persisted }) => void (persisted || lifecycle.emit('exit')))

const shell = nativePlugin('Shell')
for (const name of ['newIntent', 'tabBarMidButton'] as const) shell?.addListener(name, () => lifecycle.emit(name))
