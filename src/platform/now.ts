/** How many ms the server's time is ahead of the phone's clock. */

let difference = 0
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
  return Date.now() + difference
}

/** Returns a function that returns false if the phone's clock has been changed or the phone has slept in the meantime. */
export function watchClock() {
  const steadyStart = () => Date.now() - performance.now()
  const start = steadyStart()
  return () => Math.abs(steadyStart() - start) < 1000
}

/** Returns true if the server has told the time, and the phone's clock has been steady since then. */
let isConfirmed = () => false

/**
 * The returned function tells later what time it was at this call. People could change the phone's clock while there is no network. So if
 * the server hasn't confirmed the time, the app measures how long ago the call was. Some phones don't count their sleep, so the result may
 * be too late, but never too early.
 */
export function noteMoment() {
  const [time, start] = [now(), performance.now()]
  return isConfirmed() ? () => time : () => now() - (performance.now() - start)
}

/** Call this when a request starts, and call the returned function with the `Date` header of the reply. */
export function startTimeCorrection() {
  const askedAt = Date.now()
  const isClockSteady = watchClock()
  return (date = '') => {
    const written = Date.parse(date)
    if (!written || !isClockSteady()) return
    isConfirmed = isClockSteady
    const before = difference
    difference = Math.min(Math.max(before, written - Date.now()), written + 1000 - askedAt)
    if (difference !== before || !isTimeKnown()) markTimeKnown()
  }
}
