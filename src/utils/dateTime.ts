import dayjs from '@/platform/dayjs'

type DateValue = string | number | null | undefined

/** A missing value gives the present time. */
export function readDate(value: DateValue) {
  const [, seconds, ms = '000'] = /^(\d{10})(\d{3})?$/.exec(String(value)) ?? []
  return dayjs(seconds ? Number(seconds + ms) : value || undefined)
}

/** A missing value gives the present time, and a value that isn't a date gives "". */
export function formatDateTime(value?: DateValue, format = 'YYYY-MM-DD') {
  const date = readDate(value)
  if (date.isValid()) return date.format(format)
  console.warn('Invalid date:', value)
  return ''
}

export function withoutSeconds(time?: string | null) {
  const text = (time ?? '').trim()
  const [, date, hours, minutes] = /^(\d{4}-\d{2}-\d{2})(?:[T\s]+(\d{1,2}):(\d{2}))?/.exec(text) ?? []
  return hours ? `${date} ${hours.padStart(2, '0')}:${minutes}` : date ?? text
}

export const currentDateTimeText = (format = 'YYYY-MM-DD HH:mm') => formatDateTime(undefined, format)

/** A form contains "now" until the user chooses a time. */
export const resolveNow = <Time extends string | undefined>(time: Time) => time === 'now' ? currentDateTimeText() : time

export const hasPassed = (time: string) => dayjs(time.replace(/\S+ - /, '').replace(/[年月/]/g, '-').replace('日', ''))
  .add(time.includes(' - ') ? 0 : 30, 'minute').isBefore(dayjs())
