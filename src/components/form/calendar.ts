/** Vant's calendars use the phone's time zone, but the app uses the community's. */
import dayjs, { type Dayjs } from '@/platform/dayjs'

export const toCalendar = (moment: Dayjs) => new Date(moment.year(), moment.month(), moment.date())
export const fromCalendar = (day: Date) => dayjs(`${day.getFullYear()}-${day.getMonth() + 1}-${day.getDate()}`)
