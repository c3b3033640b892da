import { ref } from 'vue'
import { isServerReachable } from '@/api/request'
import { createEvents } from '@/platform/events'
import { lifecycle } from '@/platform/lifecycle'
import { isTimeKnown, now, onTimeCorrected, onTimeRead, trustPhoneClock } from '@/platform/now'

let isAsking = false

/** Returns whether the app knows the server's time. If the app doesn't know the time, this function asks the server. */
export function isTimeSure() {
  if (!isTimeKnown() && !isAsking) {
    isAsking = true
    void isServerReachable().then(() => {
      isAsking = false
      if (!isTimeKnown()) trustPhoneClock()
    })
  }
  return isTimeKnown()
}

/** Emits `tick` every second while the app knows the server's time. */
export const clock = createEvents<{ tick: () => void }>()
const tick = () => void (isTimeSure() && clock.emit('tick'))

const minute = ref(0)
clock.on('tick', () => void (minute.value = Math.floor(now() / 60000)))

/** Starts the clock, which updates computed values that use `now` each minute. */
export function startClock() {
  // Each call of `now` also reads `minute`. So Vue computes the value again when the minute changes.
  onTimeRead(() => void minute.value)
  onTimeCorrected(tick)
  setInterval(tick, 1000)
  lifecycle.on('show', tick)
}
