import { computed } from 'vue'
import dayjs from '@/platform/dayjs'
import { useNow } from './useNow'

/** Today as "YYYY-MM-DD". It changes at midnight, also on an open page. */
export function useToday() {
  const now = useNow()
  return computed(() => dayjs(now.value).format('YYYY-MM-DD'))
}
