/** Dates as texts. */
import dayjs from '@/platform/dayjs'

type DateValue = string | number | null | undefined

/** Of a date in any form, also in seconds or milliseconds; not valid for what is none. */
export function readDate(value: DateValue) {
  const [, seconds, ms = '000'] = /^(\d{10})(\d{3})?$/.exec(String(value)) ?? []
  return dayjs(seconds ? Number(seconds + ms) : value || undefined)
}

/** The empty text for what is no date. Formats are those of dayjs. */
export function formatDateTime(value?: DateValue, format = 'YYYY-MM-DD') {
  const date = readDate(value)
  if (date.isValid()) return date.format(format)
  console.warn('Invalid date:', value)
  return ''
}

/** A time as the service has written it, to the minute and whatever zone it names; a bare date stays one. */
export function withoutSeconds(time?: string | null) {
  const text = (time ?? '').trim()
  const [, date, hours, minutes] = /^(\d{4}-\d{2}-\d{2})(?:[T\s]+(\d{1,2}):(\d{2}))?/.exec(text) ?? []
  return hours ? `${date} ${hours.padStart(2, '0')}:${minutes}` : date ?? text
}

export const currentDateTimeText = (format = 'YYYY-MM-DD HH:mm') => formatDateTime(undefined, format)

/** A form that is about now says "now" until another time is chosen: that goes on with the clock while the rest is filled in. */
export const resolveNow = <Time extends string | undefined>(time: Time) => time === 'now' ? currentDateTimeText() : time

/**
 * A time that somebody has chosen, in any of the forms' ways to write it. A span has passed when it is over, a moment half an
 * hour later: "now" stays right while the rest of the form is filled in.
 */
export const hasPassed = (time: string) => dayjs(time.replace(/\S+ - /, '').replace(/[年月/]/g, '-').replace('日', ''))
  .add(time.includes(' - ') ? 0 : 30, 'minute').isBefore(dayjs())
