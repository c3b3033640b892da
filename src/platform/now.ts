/** How many ms the server's time is ahead of the phone's clock, which may be wrong. */

let difference = 0
/** Returns false if the phone's clock may have changed since the app corrected its time. */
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

/** Returns a function that returns false if the phone's clock has been changed or the phone has slept in the meantime. */
export function watchClock() {
  const steadyStart = () => Date.now() - performance.now()
  const start = steadyStart()
  return () => Math.abs(steadyStart() - start) < 1000
}

/**
 * Corrects the time by a call to the server. Run this function when the call begins, and the returned function with the date of the answer.
 */
export function startTimeCorrection() {
  const askedAt = Date.now()
  const isClockSteady = watchClock()
  return (date = '') => {
    const written = Date.parse(date)
    if (!written || !isClockSteady()) return
    const before = difference
    // The server wrote `date` between the call and the answer, in whole seconds, so the difference must lie within these limits.
    difference = Math.min(Math.max(before, written - Date.now()), written + 1000 - askedAt)
    if (difference !== before || !isTimeKnown()) markTimeKnown()
  }
}
