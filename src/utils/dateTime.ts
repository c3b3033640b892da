/** Dates as texts of a given pattern: y year, m month, d day, h hour, M minute, s second. All in the phone's own time. */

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

/** The empty text for what is no date. */
export function formatDateTime(value?: DateValue, format = 'yyyy-mm-dd') {
  const date = readDate(value)
  if (Number.isNaN(date.getTime())) {
    console.warn('Invalid date:', value)
    return ''
  }
  const two = (number: number) => String(number).padStart(2, '0')
  const year = String(date.getFullYear())
  return format
    .replace(/y+/, run => run.length === 2 ? year.slice(-2) : year)
    .replace(/m+/, two(date.getMonth() + 1))
    .replace(/d+/, two(date.getDate()))
    .replace(/h+/, two(date.getHours()))
    .replace(/M+/, two(date.getMinutes()))
    .replace(/s+/, two(date.getSeconds()))
}

/** A time as the service has written it, to the minute and whatever zone it names; a bare date stays one. */
export function toMinute(time?: string | null) {
  const text = (time ?? '').trim()
  const [, date, hours, minutes] = /^(\d{4}-\d{2}-\d{2})(?:[T\s]+(\d{1,2}):(\d{2}))?/.exec(text) ?? []
  return hours ? `${date} ${hours.padStart(2, '0')}:${minutes}` : date ?? text
}

export const currentDateTimeText = (format = 'yyyy-mm-dd hh:MM') => formatDateTime(undefined, format)

export function formatTimestamp(value?: string | number | null, format = 'yyyy-mm-dd hh:MM:ss') {
  if (!value) return ''
  const stamp = Number.parseInt(String(value), 10)
  if (!Number.isNaN(stamp)) return formatDateTime(isSeconds(String(stamp)) ? stamp * 1000 : stamp, format)
  console.warn('Invalid timestamp:', value)
  return ''
}
