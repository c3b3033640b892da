/** The service's time. Phones are wrong, and their clocks are set while the app runs; here is known by how much. */

let difference = 0
/** Whether the phone's clock has run evenly since the time was known last. */
let isEven = watchClock()
export const isTimeKnown = () => isEven()

let learned = () => {}
/** Hears when it has turned out what time it is: nothing that shows it has to wait for its next tick. */
export const onTimeCorrected = (listener: () => void) => void (learned = listener)
function learn() {
  isEven = watchClock()
  learned()
}
/** For when nobody can be asked. */
export const trustPhoneClock = learn

let told = () => {}
/** Hears of everybody who asks for the time, so that what they make of it can go on with the clock. */
export const onTimeRead = (listener: () => void) => void (told = listener)

/** In ms. Until the service has answered, it is the phone's. */
export function now() {
  told()
  return Date.now() + difference
}

/** Answers whether the phone's clock has run evenly since: it hasn't slept, nor has anybody set it. */
export function watchClock() {
  const steadyStart = () => Date.now() - performance.now()
  const start = steadyStart()
  return () => Math.abs(steadyStart() - start) < 1000
}

/**
 * Begins with a call, and hears the date of its answer. That was written, to the second, between the call and its arrival. What
 * fits in there stays: so a phone that is right keeps its time, and a slow line changes nothing that a quicker one has told.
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
