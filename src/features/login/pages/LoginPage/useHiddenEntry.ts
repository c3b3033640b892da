import { onScopeDispose } from 'vue'

/** Opens after 15 quick taps, with at most 2 s between them. From then on a single tap is enough. */
export function useHiddenEntry(open: () => void) {
  let taps = 0
  let openedAt = -Infinity
  let unlocked = false
  let reset: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => clearTimeout(reset))

  return () => {
    // People tap on for a moment after it has opened. Those taps don't count.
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
