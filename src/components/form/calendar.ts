/** Vant's calendars take and answer days as the phone's own: the same fields, at another instant where it is abroad. */
import dayjs, { type Dayjs } from '@/platform/dayjs'

export const toCalendar = (moment: Dayjs) => new Date(moment.year(), moment.month(), moment.date())
export const fromCalendar = (day: Date) => dayjs(`${day.getFullYear()}-${day.getMonth() + 1}-${day.getDate()}`)
