/*
 * Keeps a strip of eight days that begins today, and a chosen date that lies within it. When the
 * day changes, the strip moves on, and a date that has dropped out becomes the new today.
 */
import { ref, shallowRef, watch } from 'vue'
import { useToday } from '@/composables/useToday'
import dayjs from '@/platform/dayjs'

export interface StripDay {
  /** "YYYY-MM-DD" */
  date: string
  /** "MM.DD" */
  day: string
  /** "今天" or "周三" */
  week: string
}

export function nextEightDays(): StripDay[] {
  const today = dayjs()
  return Array.from({ length: 8 }, (_, index) => {
    const day = today.add(index, 'day')
    return { date: day.format('YYYY-MM-DD'), day: day.format('MM.DD'), week: index ? `周${'日一二三四五六'[day.day()]}` : '今天' }
  })
}

export function useEightDays(wanted?: string) {
  const days = shallowRef(nextEightDays())
  const has = (date?: string) => days.value.some(day => day.date === date)
  const date = ref(has(wanted) ? wanted! : days.value[0].date)
  // Being synchronous, it leaves no moment with yesterday's strip.
  watch(useToday(), () => {
    days.value = nextEightDays()
    if (!has(date.value)) date.value = days.value[0].date
  }, { flush: 'sync' })
  return { days, date }
}
