import { isReached } from '@/api/request'
import { watchClock } from '@/platform/now'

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
    })
  }
  return !asking
}
