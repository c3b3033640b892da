import { ref } from 'vue'
import { isServerReachable } from '@/api/request'
import { createEvents } from '@/platform/events'
import { lifecycle } from '@/platform/lifecycle'
import { isTimeKnown, now, onTimeCorrected, onTimeRead, trustPhoneClock } from '@/platform/now'

let isAsking = false

/**
 * Returns whether the app knows the server's time. If it doesn't, this function asks the server. That is needed after the phone has slept,
 * or after its clock was changed.
 */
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

/**
 * Emits `tick` each second, and also when the user returns to the app, and when the app has corrected its time. While the app doesn't know
 * the time, there are no ticks.
 */
export const clock = createEvents<{ tick: () => void }>()
const tick = () => void (isTimeSure() && clock.emit('tick'))

const minute = ref(0)
clock.on('tick', () => void (minute.value = Math.floor(now() / 60000)))

/** Starts the clock when the app starts. From then on, computed values that use `now` are updated each minute. */
export function startClock() {
  // Each call of `now` also reads `minute`. So Vue computes the value again when the minute changes.
  onTimeRead(() => void minute.value)
  onTimeCorrected(tick)
  setInterval(tick, 1000)
  lifecycle.on('show', tick)
}
