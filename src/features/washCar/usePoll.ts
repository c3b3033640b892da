import { onScopeDispose, ref } from 'vue'
import { quietly } from '@/api/request'
import { takeLatest } from '@/composables/takeLatest'
import { onPageShow, usePage } from '@/platform/pages'

/**
 * Calls `load` every `ms` milliseconds while the page is shown, but never while an earlier call still runs. If `load` fails, the user gets
 * no message. Instead, `isLost` is true until `load` succeeds again.
 */
export function usePoll(load: () => Promise<unknown>, ms: number) {
  const page = usePage()
  const isLost = ref(false)
  const setLost = takeLatest<boolean>(hasFailed => (isLost.value = hasFailed))
  let busy = false

  async function poll() {
    if (busy || !page.shown) return
    busy = true
    await setLost(quietly(load).then(() => false, () => true))
    busy = false
  }
  onPageShow(poll)
  const timer = setInterval(poll, ms)
  const stop = () => clearInterval(timer)
  onScopeDispose(stop)
  return { isLost, stop }
}
