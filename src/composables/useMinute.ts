import { computed } from 'vue'
import { useNow } from './useNow'

/** Counts the minutes while the page shows: what is offered from now on moves with them. */
export function useMinute() {
  const now = useNow()
  return computed(() => Math.floor(now.value / 60000))
}
