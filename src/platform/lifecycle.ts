import { createEvents } from './events'
import { nativePlugin } from './service'
import { wait } from './timers'

interface Lifecycle {
  show: () => void
  hide: () => void
  exit: () => void
  /** The app was already running and has been opened again, for example by a tapped notification. */
  newIntent: () => void
  tabBarMidButton: () => void
  /** The user comes back to this window after a while in others. It was visible all the time, so there is no `show`. */
  focus: () => void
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
export const timeInApp = () => isAway ? 0 : performance.now() - cameBackAt

/** Settles when the user comes back to the app, or after `ms` with false if they haven't left it. */
export function untilUserReturns(ms = 8000) {
  let markBack = () => {}
  const back = new Promise<boolean>(resolve => (markBack = () => resolve(true)))
  const forget = lifecycle.on('show', markBack)
  return Promise.race([back, wait(ms).then(() => timeInApp() ? false : back)]).finally(forget)
}

/** Waits for another app's answer. Returns nothing if the user comes back without an answer or never leaves our app. */
export const awaitOtherApp = <Answer>(call: Promise<Answer>) => Promise.race([call, untilUserReturns().then(() => wait(1000))])

/**
 * Waits for a screen that the phone shows over the app. The user may stay there for minutes, so there is no time limit. But they can touch
 * the app only if that screen is closed or hasn't opened. So after some seconds, the next touch ends the wait with `failure`.
 */
export function awaitScreen<Answer>(call: Promise<Answer>, failure: unknown) {
  async function awaitTouch(): Promise<void> {
    await new Promise(resolve => window.addEventListener('pointerdown', resolve, { capture: true, once: true }))
    // If the user has just come back from that screen, the answer may still be on its way.
    if (timeInApp() < 8000) await awaitTouch()
  }
  return Promise.race([call, wait(8000).then(awaitTouch).then(() => wait(1000)).then(() => Promise.reject(failure))])
}

const backKey = nativePlugin('App')
/** While a video fills the screen, the key only ends that. */
export const endFullScreen = () => document.exitFullscreen().catch(() => {})
export const onBackKey = (press: () => unknown) =>
  void backKey?.addListener('backButton', () => document.fullscreenElement ? endFullScreen() : press())
export const leaveApp = () => backKey ? void backKey.minimizeApp().catch(() => {}) : history.back()

export const startAddress = location.hash
let hasBegunRestart = false
export const isRestarting = () => hasBegunRestart
export function restart() {
  hasBegunRestart = true
  location.reload()
}

let runningWork = 0
export function blockRestart<Result>(work: Promise<Result>) {
  runningWork++
  const done = () => void runningWork--
  work.then(done, done)
  return work
}
export const isRestartBlocked = () => runningWork > 0

/** In ms. */
const longAbsence = 30_000
let blurredAt = Infinity
// A frame inside the page can have the focus too. The document then still has it.
window.addEventListener('blur', () => setTimeout(() => document.hasFocus() || (blurredAt = performance.now())))
window.addEventListener('focus', () => {
  const absence = Math.min(performance.now() - blurredAt, timeInApp())
  blurredAt = Infinity
  if (absence > longAbsence) lifecycle.emit('focus')
})

document.addEventListener('visibilitychange', () => lifecycle.emit(isInForeground() ? 'show' : 'hide'))
window.addEventListener('pagehide', ({ persisted }) => void (persisted || lifecycle.emit('exit')))

const shell = nativePlugin('Shell')
for (const name of ['newIntent', 'tabBarMidButton'] as const) shell?.addListener(name, () => lifecycle.emit(name))
