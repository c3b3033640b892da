/** Formats times. In templates, use the component `time-text`, which updates texts such as "12分钟前". */
import dayjs, { type Dayjs } from '@/platform/dayjs'
import { now as currentTime } from '@/platform/now'

type Time = string | null | undefined

/** Formats a time with its date and seconds. */
export function fullTime(time: Time, otherwise = '—') {
  if (!time) return otherwise
  const moment = dayjs(time)
  return moment.isValid() ? moment.format('YYYY-MM-DD HH:mm:ss') : time.replace('T', ' ').slice(0, 19)
}

/** Keeps a written time on one line. */
export const withoutLineBreak = (time: string) => time.replaceAll('-', '-\u2060').replaceAll(' ', '\u00A0')

const nearDays: Record<number, string> = { [-1]: '昨天', 0: '今天', 1: '明天' }

const formatDay = (day: Dayjs, now: Dayjs) =>
  nearDays[day.startOf('day').diff(now.startOf('day'), 'day')] ?? day.format(day.isSame(now, 'year') ? 'M月D日' : 'YYYY年M月D日')

/** Matches the time of a booked visit, such as "2026-12-28 09:00-10:00". */
const visitTime = /^(\S+) (\d?\d:\d\d) ?- ?(\d?\d:\d\d)$/

/** Formats a time as people say it: "今天 09:59", "12月28日 09:00–10:00". A text that isn't a time doesn't change. */
export function formatTime(time: Time, now = currentTime()): string {
  const [, day, from, to] = visitTime.exec(time ?? '') ?? []
  if (day) return `${formatTime(day, now)} ${from}–${to}`
  const moment = dayjs(time || null)
  if (!time || !moment.isValid()) return time ?? ''
  return formatDay(moment, dayjs(now)) + (/\d:\d/.test(time) ? moment.format(' HH:mm') : '')
}

/** Formats a past time as people say it: "12分钟前" if it is less than an hour ago, otherwise like `formatTime`. */
export function formatPastTime(time: Time, now = currentTime()) {
  const minutes = /\d:\d/.test(time ?? '') ? dayjs(now).diff(time, 'minute', true) : NaN
  // The server's clock may be slightly ahead, so a time up to five minutes in the future is shown as now.
  if (minutes > -5 && minutes < 1) return '刚刚'
  return minutes >= 1 && minutes < 60 ? `${Math.floor(minutes)}分钟前` : formatTime(time, now)
}

/** Formats a period: "12月28日 09:00–18:00", "12月28日 09:00 至 12月30日 18:00". */
export function formatPeriod(start: Time, end: Time, now = currentTime()) {
  const [from, to] = [formatTime(start, now), formatTime(end, now)]
  const [day, clock] = to.split(' ')
  if (!from || !to || from === to) return from || to
  return clock && from.startsWith(`${day} `) ? `${from}–${clock}` : `${from} 至 ${to}`
}
