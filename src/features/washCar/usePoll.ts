/*
 * Repeats a call while its page is shown, at once on each showing and then at an interval, and
 * tells whether the latest call failed. Calls never overlap, and the timer ends with the scope or
 * through `stop`.
 */
import { onScopeDispose, ref } from 'vue'
import { quietly } from '@/api/failures'
import { takeLatest } from '@/composables/takeLatest'
import { isServerLost } from '@/platform/network'
import { onPageShow, usePage } from '@/platform/pages'

/** Failures show no message, but make `isLost` true until the next success. */
export function usePoll(load: () => Promise<unknown>, ms: number) {
  const page = usePage()
  const isLost = ref(false)
  const setLost = takeLatest<boolean>(hasFailed => (isLost.value = hasFailed))
  let busy = false
  let failures = 0

  async function poll() {
    if (busy || !page.shown) return
    busy = true
    await setLost(quietly(load).then(() => false, () => true))
    failures = isLost.value ? failures + 1 : 0
    busy = false
  }
  onPageShow(poll)
  // After two failures in a row the timer skips its turns while the server is lost; one failure
  // alone doesn't pause it.
  const timer = setInterval(() => (failures > 1 && isServerLost()) || poll(), ms)
  const stop = () => clearInterval(timer)
  onScopeDispose(stop)
  return { isLost, stop }
}
