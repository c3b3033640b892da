import { computed, ref, watch, type Ref } from 'vue'
import { findFreeStart } from '@/features/venues/hourUsage'
import { hasBegun } from '@/features/venues/openingHours'
import { hoursOf, type BookedTime } from '@/features/venues/reservations'
import type { StripDay } from '@/features/venues/useEightDays'
import dayjs from '@/platform/dayjs'
import { toast } from '@/platform/dialogs'
import { toClock, toMinutes } from '@/utils/clock'
import { firstStart, isBookable, lengthOf, type Opening } from './rentHours'

export function useRentHours(opening: Readonly<Ref<Opening>>, { days, date, minute, held = () => undefined }: {
  days: Readonly<Ref<StripDay[]>>
  date: Ref<string>
  minute: Readonly<Ref<number>>
  /** The booking that this form has made for the chosen day. */
  held?: () => BookedTime | undefined
}) {
  const start = ref('')
  /** True while the start is the app's suggestion, which changes as time passes. */
  const isSuggested = ref(true)
  const hours = ref(1)
  const length = computed(() => lengthOf(opening.value, start.value, hours.value))
  const end = computed(() => opening.value.byVoucher ? '23:59' : start.value && toClock(toMinutes(start.value) + length.value))

  function startAt(time: string) {
    isSuggested.value = false
    start.value = time
    hours.value = 1
  }
  function suggestStart() {
    isSuggested.value = true
    start.value = firstStart(opening.value, date.value)
  }
  function reset() {
    hours.value = 1
    suggestStart()
  }
  watch(date, () => {
    if (isSuggested.value) suggestStart()
    else if (!isBookable(opening.value, date.value, start.value)) reset()
  })

  const chosen = computed(() => `${dayjs(date.value).format('MM月DD日')} ${start.value}-${end.value}`)
  const confirmed = ref('')
  const isConfirmed = () => confirmed.value === chosen.value
  watch(() => JSON.stringify(opening.value), () => {
    reset()
    // After a reload, the form begins with its own booking. Until the venue has loaded, the opening hours may be too short for it.
    const own = held()
    if (!own || !start.value || opening.value.byVoucher) return
    if (isBookable(opening.value, date.value, own.startTime ?? '')) start.value = own.startTime!
    hours.value = hoursOf(own)
    confirmed.value = chosen.value
  }, { immediate: true })
  watch(minute, () => {
    if (!isSuggested.value) return
    const wasConfirmed = isConfirmed()
    const first = firstStart(opening.value, date.value)
    if (!first || start.value < first) start.value = first
    if (wasConfirmed) confirmed.value = chosen.value
  })

  /** Suggests a free hour if there is one. Call this function just before the user sees the start, which then stays. */
  function avoidTaken(taken: number[]) {
    if (isSuggested.value && !isConfirmed()) start.value = findFreeStart(opening.value, date.value, 1, taken)
  }

  /** Selects the next day with bookable hours if the chosen day has none left. */
  function moveOn() {
    const next = days.value.find(day => day.date >= date.value && firstStart(opening.value, day.date))?.date ?? date.value
    const moved = next !== date.value
    date.value = next
    return moved
  }

  function extend() {
    const left = opening.value.close - toMinutes(start.value)
    if ((hours.value + 1) * 60 <= left) return void hours.value++
    hours.value = Math.max(1, Math.floor(left / 60))
    toast('已到开放截止时间')
  }

  const shorten = () => hours.value > 1 ? void hours.value-- : toast('时长最少一小时')

  function confirm() {
    if (!start.value) return toast('请选择开始时间')
    if (hasBegun(date.value, start.value)) return toast('开始时间不能早于当前时间')
    if (length.value <= 0) return toast('开始时间不能大于或等于结束时间')
    if (length.value < hours.value * 60) toast('当前剩余时间不足一小时')
    confirmed.value = chosen.value
    return true
  }

  return {
    start, end, startAt, avoidTaken, moveOn, extend, shorten, confirm,
    text: computed(() => isConfirmed() ? chosen.value : ''),
    problem() {
      if (!isConfirmed()) return '请选择预约时间'
      if (length.value < 60) return '时长最少一小时'
      if (hasBegun(date.value, start.value)) return '开始时间不能早于当前时间'
    },
  }
}
export type RentHours = ReturnType<typeof useRentHours>
