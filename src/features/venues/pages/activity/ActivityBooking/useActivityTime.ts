import { computed, ref, watch, type Ref } from 'vue'
import { findFreeStart } from '@/features/venues/hourUsage'
import { firstStart, type OpeningHours } from '@/features/venues/openingHours'
import { toast } from '@/platform/dialogs'
import { toClock } from '@/utils/clock'
import { checkActivityTime, resolveActivityTimeRange } from './activityTime'

const packageText = '已选择套餐，时长按套餐计算'

export function useActivityTime(
  opening: Readonly<Ref<OpeningHours>>,
  { date, roomId, minute, takenByOthers, heldStart, firstHours = 1 }: {
    date: Readonly<Ref<string>>
    roomId: Readonly<Ref<string | undefined>>
    minute: Readonly<Ref<number>>
    /** Undefined until the hours are known. */
    takenByOthers: Readonly<Ref<number[] | undefined>>
    /** The start of the booking that this form has made for this day. A new booking would replace it. */
    heldStart: Readonly<Ref<string | undefined>>
    /** The length with which the form begins. */
    firstHours?: number
  },
  packageHours: () => number | undefined,
) {
  const start = ref('')
  /** True until the user has chosen a start or a length. Until then, the app looks for free hours. */
  let isSuggested = true
  /** For this room and length, the app has suggested hours on this day. They stay until they begin, since the user may have read them. */
  let suggestedFor = ''
  /** True while the start moves on as time passes. */
  let followsClock = true
  const hours = ref(firstHours)
  const timeOf = (from: string, count: number) => ({ start: from, hours: packageHours() ?? count, byPackage: packageHours() !== undefined })
  const check = (from = start.value, count = hours.value) => checkActivityTime(opening.value, date.value, timeOf(from, count))
  const range = computed(() => resolveActivityTimeRange(opening.value, timeOf(start.value, hours.value)))

  const earliest = () => firstStart(opening.value, date.value)
  function moveStart() {
    const first = earliest()
    const wanted = `${roomId.value} ${packageHours()}`
    // The booking may now be too long to begin then.
    const held = heldStart.value && !check(heldStart.value) ? heldStart.value : undefined
    const mustSuggest = held ? !suggestedFor : wanted !== suggestedFor || start.value < first
    if (isSuggested && takenByOthers.value) {
      if (mustSuggest) start.value = held ?? findFreeStart(opening.value, date.value, packageHours() ?? hours.value, takenByOthers.value)
      suggestedFor = wanted
    }
    if (followsClock && (!first || start.value < first)) start.value = first
  }
  watch([date, () => JSON.stringify(opening.value)], () => {
    isSuggested = followsClock = true
    suggestedFor = ''
    start.value = heldStart.value ?? ''
    moveStart()
  }, { immediate: true })
  watch([minute, takenByOthers, packageHours], moveStart)

  const tailText = computed(() => `结束时间按 ${toClock(opening.value.close)} 计算`)
  const isTailShort = computed(() => Boolean(range.value?.isTailShort))
  function change(from: string, checkedHours: number, newHours = checkedHours) {
    const problem = check(from, checkedHours)
    if (problem) return void toast(problem)
    isSuggested = false
    if (from !== start.value) followsClock = false
    start.value = from
    hours.value = newHours
    if (isTailShort.value) toast(`当前为最后可预约时段，${tailText.value}`)
    return true
  }

  function extend() {
    if (packageHours() !== undefined) toast(packageText)
    else change(start.value, hours.value + 1)
  }
  function shorten() {
    if (packageHours() !== undefined) toast(packageText)
    else if (hours.value > 1) {
      isSuggested = false
      hours.value--
    } else toast('时长最少一小时')
  }

  return {
    start, range, isTailShort, tailText, check, earliest, extend, shorten,
    end: computed(() => range.value ? toClock(range.value.to) : ''),
    duration: computed(() => range.value ? Number(((range.value.to - range.value.from) / 60).toFixed(1)) : packageHours() ?? hours.value),
    startAt: (time: string) => change(time, hours.value, 1),
  }
}
export type ActivityTimes = ReturnType<typeof useActivityTime>
