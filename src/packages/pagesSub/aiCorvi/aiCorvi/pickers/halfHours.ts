/*
 * Offers the days and times for an appointment, counted from the phone's clock. The date of a
 * chosen day goes back in to get its times.
 */
import dayjs from 'dayjs'

export interface AppointmentSettings { totalDays: number, startHour: number, endHour: number, intervalMinutes: number }

export const appointmentDays = ({ totalDays }: AppointmentSettings) => Array.from({ length: totalDays }, (_, index) => {
  const day = dayjs().add(index, 'day')
  // The first day is today; for the others, day() gives 0 for Sunday, which picks the first
  // character.
  return { date: day.format('YYYY-M-D'), day: day.format('M月D日'), week: index ? `周${'日一二三四五六'[day.day()]}` : '今天' }
})

/** A day's times; today those that are still to come. */
export function appointmentTimes({ startHour, endHour, intervalMinutes }: AppointmentSettings, date: string) {
  const midnight = dayjs(date)
  const clock = (minutes: number) => `${Math.floor(minutes / 60)}:${String(minutes % 60).padStart(2, '0')}`
  const starts: number[] = []
  // From 9 to 10 in steps of 30 gives 540 and 570, shown as 9:00-9:30 and 9:30-10:00. The step is
  // at least 1, or an interval of 0 would never end the loop.
  for (let start = startHour * 60; start < endHour * 60; start += Math.max(1, intervalMinutes)) starts.push(start)
  return starts.filter(start => midnight.add(start, 'minute').isAfter(dayjs()))
    .map(start => `${clock(start)}-${clock(start + intervalMinutes)}`)
}
