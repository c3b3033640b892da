import { onScopeDispose } from 'vue'

/** Opens after 15 taps with no pause over 2 s; from then on a single tap is enough. */
export function useHiddenEntry(open: () => void) {
  let taps = 0
  let openedAt = -Infinity
  let unlocked = false
  let reset: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => clearTimeout(reset))

  return () => {
    // The taps that follow the last one by habit aren't meant.
    if (performance.now() - openedAt < 500) return
    clearTimeout(reset)
    if (!unlocked && ++taps < 15) {
      reset = setTimeout(() => (taps = 0), 2000)
      return
    }
    taps = 0
    unlocked = true
    openedAt = performance.now()
    open()
  }
}
