import { ref } from 'vue'
import { isServiceReachable } from '@/api/request'
import { createEvents } from '@/platform/events'
import { lifecycle } from '@/platform/lifecycle'
import { isTimeKnown, now, onTimeCorrected, onTimeRead, trustPhoneClock } from '@/platform/now'

let asking = false

/** False while the service is asked for the time again, after the phone has slept or its clock has been set. */
export function isTimeSure() {
  if (!isTimeKnown() && !asking) {
    asking = true
    void isServiceReachable().then(() => {
      asking = false
      if (!isTimeKnown()) trustPhoneClock()
    })
  }
  return isTimeKnown()
}

/** Ticks by the second, and at once when the user comes back or the time turns out to be another one. */
export const clock = createEvents<{ tick: () => void }>()
const tick = () => void (isTimeSure() && clock.emit('tick'))

const minute = ref(0)
clock.on('tick', () => void (minute.value = Math.floor(now() / 60000)))

/** From now on, templates and computed values that read the time are computed again each minute, since "today" changes. */
export function startClock() {
  onTimeRead(() => void minute.value)
  onTimeCorrected(tick)
  setInterval(tick, 1000)
  lifecycle.on('show', tick)
}
