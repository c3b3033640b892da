import { ref } from 'vue'
import { isReached } from '@/api/request'
import { lifecycle } from '@/platform/lifecycle'
import { now, onTimeTold, watchClock } from '@/platform/now'

let isEven = watchClock()
let asking = false

/** False while the service is asked for the time again, after the phone has slept or its clock has been set. */
export function isTimeSure() {
  if (!asking && !isEven()) {
    asking = true
    // Where it can't be reached, the phone is believed.
    void isReached().then(() => {
      isEven = watchClock()
      asking = false
      look()
    })
  }
  return !asking
}

const minute = ref(0)
const look = () => void (isTimeSure() && (minute.value = Math.floor(now() / 60000)))

/** From then on, whatever a template or a computed value makes of the time is made anew each minute: "today" changes. */
export function startClock() {
  onTimeTold(() => void minute.value)
  setInterval(look, 1000)
  lifecycle.on('show', look)
}
