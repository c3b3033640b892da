import { useEventListener } from '@vant/use'
import { ref } from 'vue'
import { debounce } from '@/platform/timers'

/** The browser doesn't tell the app about taps in a site. These values help to find out whether there was one. */
export function useSiteTaps() {
  let usedAt = 0
  const isAppInUse = ref(false)
  const endUse = debounce(() => (isAppInUse.value = false), 400)
  for (const type of ['keydown', 'input', 'pointerdown', 'pointerup'] as const) {
    useEventListener(type, () => {
      usedAt = performance.now()
      isAppInUse.value = true
      endUse()
    }, { capture: true })
  }
  return {
    /** Stays true for a moment after each key and tap in the app. Nobody taps in a site so soon. */
    isAppInUse,
    /** For five seconds after each key and tap, browsers say that the user is active. They also count those in a site. */
    hasTappedSite: () => performance.now() - usedAt > 5100 && Boolean(navigator.userActivation?.isActive),
  }
}
