import { computed, ref, watch, type Ref } from 'vue'
import { firstStart, type OpeningHours } from '@/features/venues/openingHours'
import { toast } from '@/platform/dialogs'
import { toClock } from '@/utils/clock'
import { checkActivityTime, resolveActivityTimeRange } from './activityTime'

/** The chosen time of a booking. The user chooses the number of hours, or a package sets it. */
export function useActivityTime(
  opening: Readonly<Ref<OpeningHours>>,
  { date, minute }: { date: Readonly<Ref<string>>, minute: Readonly<Ref<number>> },
  packageHours: () => number | undefined,
) {
  const start = ref('')
  /** True until the user chooses a start. Until then, the start is always the earliest possible time. */
  let isOffered = true
  const hours = ref(1)
  const timeOf = (from: string, count: number) => ({ start: from, hours: packageHours() ?? count, byPackage: packageHours() !== undefined })
  const check = (from = start.value, count = hours.value) => checkActivityTime(opening.value, date.value, timeOf(from, count))
  const range = computed(() => resolveActivityTimeRange(opening.value, timeOf(start.value, hours.value)))

  const earliest = () => firstStart(opening.value, date.value)
  watch([date, () => JSON.stringify(opening.value)], () => {
    isOffered = true
    start.value = earliest()
  }, { immediate: true })
  watch(minute, () => void (isOffered && (start.value = earliest())))

  const tailText = computed(() => `结束时间按 ${toClock(opening.value.close)} 计算`)
  const isTailShort = computed(() => Boolean(range.value?.isTailShort))
  /** Changes the time if the new time can be booked. Otherwise it shows the reason. */
  function change(from: string, count: number, next = count) {
    const problem = check(from, count)
    if (problem) return void toast(problem)
    if (from !== start.value) isOffered = false
    start.value = from
    hours.value = next
    if (isTailShort.value) toast(`当前为最后可预约时段，${tailText.value}`)
    return true
  }

  const byPackage = () => packageHours() !== undefined && (toast('已选择套餐，时长按套餐计算'), true)
  return {
    start, range, isTailShort, tailText, check, earliest,
    end: computed(() => range.value ? toClock(range.value.to) : ''),
    duration: computed(() => range.value ? Number(((range.value.to - range.value.from) / 60).toFixed(1)) : packageHours() ?? hours.value),
    startAt: (time: string) => change(time, hours.value, 1),
    extend: () => void (byPackage() || change(start.value, hours.value + 1)),
    shorten: () => void (byPackage() || (hours.value > 1 ? hours.value-- : toast('时长最少一小时'))),
  }
}
export type ActivityTimes = ReturnType<typeof useActivityTime>
