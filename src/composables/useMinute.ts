import { computed } from 'vue'
import { useNow } from './useNow'

/** Returns the current minute. Pages use it to hide free times that have passed. */
export function useMinute() {
  const now = useNow()
  return computed(() => Math.floor(now.value / 60000))
}
