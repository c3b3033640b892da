import dayjs from '@/platform/dayjs'

export interface VisitDate {
  /** "YYYY-MM-DD" */
  date: string
  day: string
  /** The day of the week, such as "周一". */
  week: string
  label: string
}

export function visitDates(today = dayjs()): VisitDate[] {
  return Array.from({ length: 12 }, (_, index) => today.add(index + 1, 'day'))
    // Leaves out Sundays (0) and Saturdays (6).
    .filter(day => day.day() % 6)
    .slice(0, 8)
    .map((day) => {
      const week = `周${'日一二三四五六'[day.day()]}`
      return { date: day.format('YYYY-MM-DD'), day: day.format('D'), week, label: day.format(`M月D日（${week}）`) }
    })
}
