import dayjs from 'dayjs'

/** A time to the second, however the service wrote it. */
export function timeText(time?: string, otherwise = '—') {
  if (!time) return otherwise
  const moment = dayjs(time)
  return moment.isValid() ? moment.format('YYYY-MM-DD HH:mm:ss') : time.replace('T', ' ').slice(0, 19)
}
