import { ref } from 'vue'
import { isServerReachable } from '@/api/request'
import { createEvents } from '@/platform/events'
import { lifecycle } from '@/platform/lifecycle'
import { isTimeKnown, now, onTimeCorrected, onTimeRead, trustPhoneClock } from '@/platform/now'

let asking = false

/** Returns whether the app knows the server's time. After the phone has slept, or its clock was set, the app has to ask for it again. */
export function isTimeSure() {
  if (!isTimeKnown() && !asking) {
    asking = true
    void isServerReachable().then(() => {
      asking = false
      if (!isTimeKnown()) trustPhoneClock()
    })
  }
  return isTimeKnown()
}

/** Emits `tick` each second. It also does so when the user returns to the app, and when the app has corrected its time. */
export const clock = createEvents<{ tick: () => void }>()
const tick = () => void (isTimeSure() && clock.emit('tick'))

const minute = ref(0)
clock.on('tick', () => void (minute.value = Math.floor(now() / 60000)))

/** Starts the clock. From then on, everything that shows or computes a time is updated each minute. */
export function startClock() {
  onTimeRead(() => void minute.value)
  onTimeCorrected(tick)
  setInterval(tick, 1000)
  lifecycle.on('show', tick)
}
