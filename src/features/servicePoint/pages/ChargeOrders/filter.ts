import type { ChargeOrderQuery } from '@/features/servicePoint/api/chargeOrder'
import dayjs from '@/platform/dayjs'

export interface ChargeOrderFilter {
  /** Empty means all statuses. */
  payStatus: string
  /** The days that the user has chosen, "YYYY-MM-DD" or empty. They count only if `timeQuick` is empty. */
  beginTime: string
  endTime: string
  timeQuick: '' | 'all' | 'today' | '7d' | '30d'
  servicePointName: string
}

export const noFilter = (): ChargeOrderFilter => ({ payStatus: '', beginTime: '', endTime: '', timeQuick: 'all', servicePointName: '' })

const periodLengths = { all: 0, 'today': 1, '7d': 7, '30d': 30 }

/** The filter doesn't contain the days of "今天", because these are others after midnight. */
export function daysOf({ timeQuick, beginTime, endTime }: ChargeOrderFilter) {
  if (!timeQuick) return { beginTime, endTime }
  const days = periodLengths[timeQuick]
  const toDay = (back: number) => days ? dayjs().subtract(back, 'day').format('YYYY-MM-DD') : ''
  return { beginTime: toDay(days - 1), endTime: toDay(0) }
}

export function toQuery(keyword: string, filter: ChargeOrderFilter): ChargeOrderQuery {
  const { payStatus, servicePointName } = filter
  const { beginTime, endTime } = daysOf(filter)
  return {
    ...(keyword && { [/^\d{11}$/.test(keyword) ? 'phonenumber' : 'orderCode']: keyword }),
    ...(payStatus && { payStatus }),
    ...(servicePointName && { servicePointName }),
    ...(beginTime && { 'params[beginTime]': `${beginTime} 00:00:00` }),
    ...(endTime && { 'params[endTime]': `${endTime} 23:59:59` }),
  }
}
