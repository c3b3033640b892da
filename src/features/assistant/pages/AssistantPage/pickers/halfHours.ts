/*
 * Lists the days and times for an appointment, with limits on the settings so that the lists stay
 * short.
 */
import dayjs from '@/platform/dayjs'

export interface AppointmentSettings { totalDays: number, startHour: number, endHour: number, intervalMinutes: number }

const limits = { days: 31, hours: 24 }
/**
 * Anything that isn't a number counts as 0, which leaves the list of days empty.
 */
const upTo = (limit: number, value: unknown) => Math.min(limit, Math.max(0, Number(value) || 0))

export const appointmentDays = ({ totalDays }: AppointmentSettings) => Array.from({ length: upTo(limits.days, totalDays) }, (_, index) => {
  const day = dayjs().add(index, 'day')
  return { date: day.format('YYYY-M-D'), day: day.format('M月D日'), week: index ? `周${'日一二三四五六'[day.day()]}` : '今天' }
})

export function appointmentTimes({ startHour, endHour, intervalMinutes }: AppointmentSettings, date?: string) {
  // Missing or 0 gives 30. The minimum of 5 also keeps the loop below moving forward.
  const step = Math.max(5, Number(intervalMinutes) || 30)
  const [first, end] = [startHour, endHour].map(hour => upTo(limits.hours, hour) * 60)
  const midnight = dayjs(date)
  const clock = (minutes: number) => `${Math.floor(minutes / 60)}:${String(minutes % 60).padStart(2, '0')}`
  const starts: number[] = []
  // Only the start must lie before the end: 9 to 10 in steps of 45 gives 9:00-9:45 and 9:45-10:30.
  for (let start = first; start < end; start += step) starts.push(start)
  return starts.filter(start => midnight.add(start, 'minute').isAfter(dayjs()))
    .map(start => `${clock(start)}-${clock(start + step)}`)
}
