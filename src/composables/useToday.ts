/*
 * Turns the time from `useNow` into a computed day string.
 */
import { computed } from 'vue'
import dayjs from '@/platform/dayjs'
import { useNow } from './useNow'

export function useToday() {
  const now = useNow()
  return computed(() => dayjs(now.value).format('YYYY-MM-DD'))
}
