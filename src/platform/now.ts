import { getStorage, setTabStorage } from './storage.ts'

/** Sleep makes this greater, because most phones don't count it in `performance.now()`. It gets smaller only if the clock is set back. */
const clockStart = () => Date.now() - performance.now()
/** The greatest `clockStart()` since the server's latest answer. */
let latestStart = Infinity

const differenceKey = 'timeDifference'
/** How many ms the server's time is ahead of the phone's clock. Pages read the time after a reload before the server has answered again. */
let difference = Number(getStorage(differenceKey))
let isDifferenceRight = watchClock()
export const isTimeKnown = () => isDifferenceRight()

let notifyTimeCorrected = () => {}
export const onTimeCorrected = (listener: () => void) => void (notifyTimeCorrected = listener)
function markTimeKnown() {
  isDifferenceRight = watchClock()
  notifyTimeCorrected()
}
export const trustPhoneClock = markTimeKnown

let notifyTimeRead = () => {}
/** `listener` runs each time the app reads the time. */
export const onTimeRead = (listener: () => void) => void (notifyTimeRead = listener)

/** Returns the server's time in ms, or the phone's time until the server has answered. */
export function now() {
  notifyTimeRead()
  latestStart = Math.max(latestStart, clockStart())
  return Date.now() + difference
}

/** Returns a function that tells how many ms ago this call was, even if the app has learnt the server's time only since then. */
export function measureAge() {
  const start = Date.now()
  return () => Date.now() - start
}

/** Returns a function that returns false if the phone's clock has been changed or the phone has slept in the meantime. */
export function watchClock() {
  const start = clockStart()
  return () => Math.abs(clockStart() - start) < 1000
}

/**
 * The returned function tells later what time it was at this call. Without a network, people could first set the phone's clock back. If so,
 * the app measures how long ago the call was. As phones don't count their sleep, the result may be too late, but never too early.
 */
export function noteMoment() {
  const [time, start] = [now(), performance.now()]
  const isSetBack = clockStart() < latestStart - 1000
  return isSetBack ? () => now() - (performance.now() - start) : () => time
}

/** Call this when a request starts, and call the returned function with the `Date` header of the reply. */
export function startTimeCorrection() {
  const askedAt = Date.now()
  const isClockSteady = watchClock()
  return (date = '') => {
    const written = Date.parse(date)
    if (!written || !isClockSteady()) return
    latestStart = clockStart()
    const before = difference
    difference = Math.min(Math.max(before, written - Date.now()), written + 1000 - askedAt)
    if (difference !== before) setTabStorage(differenceKey, difference)
    if (difference !== before || !isTimeKnown()) markTimeKnown()
  }
}
