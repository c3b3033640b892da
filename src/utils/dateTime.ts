/** Dates as texts, in the phone's own time. */
import dayjs from 'dayjs'

type DateValue = Date | string | number | null | undefined

const isSeconds = (text: string) => /^\d{10}$/.test(text)

function readDate(value: DateValue) {
  const text = String(value ?? '').trim()
  if (!value) return new Date()
  if (isSeconds(text)) return new Date(Number(text) * 1000)
  if (typeof value !== 'string') return new Date(value)
  if (/^\d+$/.test(text)) return new Date(Number(text))
  // With slashes every browser reads a local time.
  return new Date(text.includes('-') && !text.includes('T') ? text.replaceAll('-', '/') : text)
}

/** The empty text for what is no date. Formats are those of dayjs. */
export function formatDateTime(value?: DateValue, format = 'YYYY-MM-DD') {
  const date = dayjs(readDate(value))
  if (date.isValid()) return date.format(format)
  console.warn('Invalid date:', value)
  return ''
}

/** A time as the service has written it, to the minute and whatever zone it names; a bare date stays one. */
export function toMinute(time?: string | null) {
  const text = (time ?? '').trim()
  const [, date, hours, minutes] = /^(\d{4}-\d{2}-\d{2})(?:[T\s]+(\d{1,2}):(\d{2}))?/.exec(text) ?? []
  return hours ? `${date} ${hours.padStart(2, '0')}:${minutes}` : date ?? text
}

export const currentDateTimeText = (format = 'YYYY-MM-DD HH:mm') => formatDateTime(undefined, format)
