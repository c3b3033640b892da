/** The service's time. The phone's clock may be wrong or be changed, so this keeps the difference. */

let difference = 0
/** Returns whether the phone's clock has run evenly since the last correction. */
let isEven = watchClock()
export const isTimeKnown = () => isEven()

let learned = () => {}
/** The listener runs when the time was corrected, so that clocks on the screen change at once. */
export const onTimeCorrected = (listener: () => void) => void (learned = listener)
function learn() {
  isEven = watchClock()
  learned()
}
/** If the service can't be reached, the app trusts the phone's clock. */
export const trustPhoneClock = learn

let told = () => {}
/** The listener runs whenever `now` is called, so that computed values can follow the clock. */
export const onTimeRead = (listener: () => void) => void (told = listener)

/** Returns the time in ms. Until the service has answered, it is the phone's. */
export function now() {
  told()
  return Date.now() + difference
}

/** Returns a function that says later whether the clock has run evenly since: the phone hasn't slept, and nobody has changed the clock. */
export function watchClock() {
  const steadyStart = () => Date.now() - performance.now()
  const start = steadyStart()
  return () => Math.abs(steadyStart() - start) < 1000
}

/**
 * Call this when a call begins, and the result with the date of its answer. The server wrote that date between the two moments. If
 * the known time fits between them it stays, so a slow answer can't make it worse.
 */
export function listenForTime() {
  const askedAt = Date.now()
  const wasEven = watchClock()
  return (date = '') => {
    const written = Date.parse(date)
    if (!written || !wasEven()) return
    const before = difference
    difference = Math.min(Math.max(before, written - Date.now()), written + 1000 - askedAt)
    if (difference !== before || !isTimeKnown()) learn()
  }
}
