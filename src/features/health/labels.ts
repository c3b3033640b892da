/**
 * Turns weekday numbers and server codes into Chinese labels. Weekdays count from 1 (Monday), and
 * "7" as text also finds Sunday. The code tables share one helper: a missing code gives the
 * table's fallback text, and an unknown code shows as it is.
 */
export const weekDays = ['周一', '周二', '周三', '周四', '周五', '周六', '周日'].map((label, index) => ({ value: index + 1, label }))
export const weekDayLabel = (day: unknown) => weekDays.find(({ value }) => value === Number(day))?.label ?? ''

/** `none` is the text for a missing code. */
const labels = (table: Record<string, string>, none: string) => (code?: string | null) => {
  if (!code) return none
  return Object.hasOwn(table, code) ? table[code] : code
}

export const periodLabel = labels({ MORNING: '上午', AFTERNOON: '下午', EVENING: '晚间', ALL_DAY: '全天' }, '--')
export const hospitalTypeLabel = labels(
  { TCM_SPECIAL: '中医专科', GENERAL_PUBLIC: '综合公立', SPECIAL_PUBLIC: '专科公立', PRIVATE: '民营' }, '',
)
export const doctorTitleLabel = labels({
  CHIEF_PHYSICIAN: '主任医师', ASSOCIATE_CHIEF_PHYSICIAN: '副主任医师', ATTENDING_PHYSICIAN: '主治医师', RESIDENT_PHYSICIAN: '住院医师',
}, '医师')
