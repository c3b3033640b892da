/** In templates, use the component `time-text`, which updates texts such as "12分钟前". */
import dayjs, { type Dayjs } from '@/platform/dayjs'
import { now as currentTime } from '@/platform/now'

type Time = string | null | undefined

export function fullTime(time: Time, otherwise = '—') {
  if (!time) return otherwise
  const moment = dayjs(time)
  return moment.isValid() ? moment.format('YYYY-MM-DD HH:mm:ss') : time.replace('T', ' ').slice(0, 19)
}

export const withoutLineBreak = (time: string) => time.replaceAll('-', '-\u2060').replaceAll(' ', '\u00A0')

const nearDays: Record<number, string> = { [-1]: '昨天', 0: '今天', 1: '明天' }

const formatDay = (day: Dayjs, now: Dayjs, dated: boolean) =>
  (!dated && nearDays[day.startOf('day').diff(now.startOf('day'), 'day')]) || day.format(day.isSame(now, 'year') ? 'M月D日' : 'YYYY年M月D日')

const visitTime = /^(\S+) (\d?\d:\d\d) ?- ?(\d?\d:\d\d)$/

/** Gives "今天 09:59" or "12月28日 09:00–10:00". With `dated`, it always gives the date. */
export function formatTime(time: Time, now = currentTime(), dated = false): string {
  const [, day, from, to] = visitTime.exec(time ?? '') ?? []
  if (day) return `${formatTime(day, now, dated)} ${from}–${to}`
  const moment = dayjs(time || null)
  if (!time || !moment.isValid()) return time ?? ''
  return formatDay(moment, dayjs(now), dated) + (/\d:\d/.test(time) ? moment.format(' HH:mm') : '')
}

/** Gives "12分钟前" within the first hour, and later the same as `formatTime`. */
export function formatPastTime(time: Time, now = currentTime()) {
  const minutes = /\d:\d/.test(time ?? '') ? dayjs(now).diff(time, 'minute', true) : NaN
  // The server's clock may be slightly ahead.
  if (minutes > -5 && minutes < 1) return '刚刚'
  return minutes >= 1 && minutes < 60 ? `${Math.floor(minutes)}分钟前` : formatTime(time, now)
}

export function formatPeriod(start: Time, end: Time, now = currentTime(), dated = false) {
  const [from, to] = [formatTime(start, now, dated), formatTime(end, now, dated)]
  const [day, clock] = to.split(' ')
  if (!from || !to || from === to) return from || to
  return clock && from.startsWith(`${day} `) ? `${from}–${clock}` : `${from} 至 ${to}`
}
