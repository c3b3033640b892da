/*
 * Turns a hospital's departments and weekly duties into the rows of a table with one row per time
 * slot and seven days in each. Slots and duties meet through a text key made of department,
 * period, times and weekday, so both sides must build it with `cellKey`. The date helpers count
 * the week from Monday.
 */
import type { MedicalDepartment, TimeSlot, WeekScheduleEntry } from '@/features/health/api/medical'
import { weekDays } from '@/features/health/labels'
import dayjs, { type Dayjs } from '@/platform/dayjs'
import { toClockText, toMinutes } from '@/utils/clock'
import { asList } from '@/utils/shapes'

/** From 1 (Monday) to 7 (Sunday). */
export const weekDayOf = (day: Dayjs) => day.day() || 7

/**
 * On Sunday 1 March 2026, Monday is 1 - 7 = -6 days away, which gives "2/23".
 */
export const weekDayDate = (weekDay: number, now = dayjs()) => now.add(weekDay - weekDayOf(now), 'day').format('M/D')

export function isSlotPast(weekDay: number, endTime: string | undefined, now = dayjs()) {
  const today = weekDayOf(now)
  if (weekDay !== today) return weekDay < today
  // The end minute itself counts as past: at 11:30 both sides are 690. A slot without an end stays
  // open all day.
  return Boolean(endTime) && now.hour() * 60 + now.minute() >= toMinutes(endTime!)
}

/** The server sends both "8:00:00" and "08:00". */
const cellKey = (departmentId: string, { period, startTime, endTime }: TimeSlot, weekDay: unknown) =>
  [departmentId, period ?? '', toClockText(startTime), toClockText(endTime), Number(weekDay)].join('|')

export interface ScheduleRow extends TimeSlot {
  /**
   * The index keeps the keys apart if a department lists the same slot twice.
   */
  key: string
  department: MedicalDepartment
  /** How many rows the department's cell covers. 0 in all rows except the department's first. */
  span: number
  isShaded: boolean
  days: { weekDay: number, doctors: WeekScheduleEntry[] }[]
}

export function buildScheduleRows(departments: MedicalDepartment[], entries: WeekScheduleEntry[]): ScheduleRow[] {
  const duties = entries.filter(({ doctorName }) => doctorName)
    .map(entry => ({ entry, key: cellKey(entry.departmentId, entry, entry.weekDay) }))
  const doctorsIn = (cell: string) => duties.filter(({ key }) => key === cell).map(({ entry }) => entry)
  return departments.flatMap((department, position) => asList<TimeSlot>(department.timeSlots).map((slot, index, slots) => ({
    ...slot,
    key: `${cellKey(department.id, slot, 0)}|${index}`,
    department,
    span: index ? 0 : slots.length,
    isShaded: position % 2 === 1,
    days: weekDays.map(({ value }) => ({ weekDay: value, doctors: doctorsIn(cellKey(department.id, slot, value)) })),
  })))
}
