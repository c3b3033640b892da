import { computed } from 'vue'
import { useNow } from './useNow'

/** The current minute, counted while the page shows: free times that have passed disappear with it. */
export function useMinute() {
  const now = useNow()
  return computed(() => Math.floor(now.value / 60000))
}
