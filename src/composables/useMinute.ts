import { computed } from 'vue'
import { useNow } from './useNow'

/** Returns the server's time in whole minutes since 1970. It changes only once a minute, so the page needn't update each second. */
export function useMinute() {
  const now = useNow()
  return computed(() => Math.floor(now.value / 60000))
}
