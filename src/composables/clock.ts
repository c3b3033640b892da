import { ref } from 'vue'
import { isServerReachable } from '@/api/losses'
import { createEvents } from '@/platform/events'
import { lifecycle } from '@/platform/lifecycle'
import { isTimeKnown, now, onTimeCorrected, onTimeRead, trustPhoneClock } from '@/platform/now'

let isAsking = false

/** If the app doesn't know the server's time, this function asks the server. */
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

export function startClock() {
  onTimeRead(() => void minute.value)
  onTimeCorrected(tick)
  setInterval(tick, 1000)
  lifecycle.on('show', tick)
}
