import { computed } from 'vue'
import dayjs from '@/platform/dayjs'
import { useNow } from './useNow'

/** "YYYY-MM-DD". A page that is left open past midnight goes on with the new day. */
export function useToday() {
  const now = useNow()
  return computed(() => dayjs(now.value).format('YYYY-MM-DD'))
}
