/** Times as texts. A template uses `time-text`, which goes on with the clock; receipts and records of money use `fullTime`. */
import dayjs, { type Dayjs } from '@/platform/dayjs'
import { now as currentTime } from '@/platform/now'

type Time = string | null | undefined

/** To the second, however the service wrote it. */
export function fullTime(time: Time, otherwise = '—') {
  if (!time) return otherwise
  const moment = dayjs(time)
  return moment.isValid() ? moment.format('YYYY-MM-DD HH:mm:ss') : time.replace('T', ' ').slice(0, 19)
}

/** A written time within which no line ends. */
export const wholeTime = (time: string) => time.replaceAll('-', '-\u2060').replaceAll(' ', '\u00A0')

const nearDays: Record<number, string> = { [-1]: '昨天', 0: '今天', 1: '明天' }

const sayDay = (day: Dayjs, now: Dayjs) =>
  nearDays[day.startOf('day').diff(now.startOf('day'), 'day')] ?? day.format(day.isSame(now, 'year') ? 'M月D日' : 'YYYY年M月D日')

/** A day and its hours, as visits are booked: "2026-12-28 09:00-10:00". */
const visitTime = /^(\S+) (\d?\d:\d\d) ?- ?(\d?\d:\d\d)$/

/** As a person says when something is: "今天 09:59", "12月28日 09:00–10:00"; a bare date stays one, what is no time stays as it was written. */
export function sayTime(time: Time, now = currentTime()): string {
  const [, day, from, to] = visitTime.exec(time ?? '') ?? []
  if (day) return `${sayTime(day, now)} ${from}–${to}`
  const moment = dayjs(time || null)
  if (!time || !moment.isValid()) return time ?? ''
  return sayDay(moment, dayjs(now)) + (/\d:\d/.test(time) ? moment.format(' HH:mm') : '')
}

/** As a person says when something was written or done: "12分钟前" within the hour. */
export function sayPast(time: Time, now = currentTime()) {
  const minutes = /\d:\d/.test(time ?? '') ? dayjs(now).diff(time, 'minute', true) : NaN
  // The service may say the time a little early.
  if (minutes > -5 && minutes < 1) return '刚刚'
  return minutes >= 1 && minutes < 60 ? `${Math.floor(minutes)}分钟前` : sayTime(time, now)
}

/** From one time to another: "12月28日 09:00–18:00", "12月28日 09:00 至 12月30日 18:00". */
export function sayPeriod(start: Time, end: Time, now = currentTime()) {
  const [from, to] = [sayTime(start, now), sayTime(end, now)]
  const [day, clock] = to.split(' ')
  if (!from || !to || from === to) return from || to
  return clock && from.startsWith(`${day} `) ? `${from}–${clock}` : `${from} 至 ${to}`
}
