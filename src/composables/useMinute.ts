import { computed } from 'vue'
import { useNow } from './useNow'

/** Returns the server's time in whole minutes since 1970, so that the page doesn't update each second. */
export function useMinute() {
  const now = useNow()
  return computed(() => Math.floor(now.value / 60000))
}
