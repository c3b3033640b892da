import { computed } from 'vue'
import { useNow } from './useNow'

/** The time is in whole minutes, so that the page doesn't update each second. */
export function useMinute() {
  const now = useNow()
  return computed(() => Math.floor(now.value / 60000))
}
