/** The server's time. The phone's clock may be wrong, so the app remembers the difference between the two. */

let difference = 0
/** Returns whether the known difference is still right: the phone's clock hasn't been changed since the last correction. */
let isDifferenceRight = watchClock()
export const isTimeKnown = () => isDifferenceRight()

let notifyTimeCorrected = () => {}
/** The listener runs when the app has corrected its time, so that clocks on the screen change at once. */
export const onTimeCorrected = (listener: () => void) => void (notifyTimeCorrected = listener)
function markTimeKnown() {
  isDifferenceRight = watchClock()
  notifyTimeCorrected()
}
/** If the server can't be reached, the app trusts the phone's clock. */
export const trustPhoneClock = markTimeKnown

let notifyTimeRead = () => {}
/** The listener runs whenever `now` is called, so that computed values can follow the clock. */
export const onTimeRead = (listener: () => void) => void (notifyTimeRead = listener)

/** Returns the server's time in ms. Until the server has answered, this is the phone's time. */
export function now() {
  notifyTimeRead()
  return Date.now() + difference
}

/**
 * Returns a function that tells later whether the phone's clock can still be trusted: nobody has changed it, and the phone hasn't slept.
 */
export function watchClock() {
  const steadyStart = () => Date.now() - performance.now()
  const start = steadyStart()
  return () => Math.abs(steadyStart() - start) < 1000
}

/**
 * Corrects the time by a call to the server. Run this function when the call begins. Then run the function that it returns, with the date
 * in the answer.
 */
export function startTimeCorrection() {
  const askedAt = Date.now()
  const isClockSteady = watchClock()
  return (date = '') => {
    const written = Date.parse(date)
    if (!written || !isClockSteady()) return
    const before = difference
    // The server wrote the date, in whole seconds, between the call and the answer. The difference changes only if that proves it wrong.
    difference = Math.min(Math.max(before, written - Date.now()), written + 1000 - askedAt)
    if (difference !== before || !isTimeKnown()) markTimeKnown()
  }
}
