import { onScopeDispose } from 'vue'

/** Opens a hidden part of the app for testers. */
export function useHiddenEntry(open: () => void) {
  let taps = 0
  let openedAt = -Infinity
  let unlocked = false
  let reset: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => clearTimeout(reset))

  return () => {
    // People often go on tapping for a moment after `open` was called. These taps don't count.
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
