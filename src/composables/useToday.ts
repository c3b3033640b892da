import { computed } from 'vue'
import dayjs from '@/platform/dayjs'
import { useNow } from './useNow'

/** Returns today as "YYYY-MM-DD". At midnight the value changes, even if the page stays open. */
export function useToday() {
  const now = useNow()
  return computed(() => dayjs(now.value).format('YYYY-MM-DD'))
}
