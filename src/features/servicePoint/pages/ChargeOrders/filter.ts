import type { ChargeOrderQuery } from '@/features/servicePoint/api/chargeOrder'
import dayjs from '@/platform/dayjs'

export interface ChargeOrderFilter {
  /** Empty means all statuses. */
  payStatus: string
  /** "YYYY-MM-DD", or empty. */
  beginTime: string
  endTime: string
  /** An empty text means that the user chose the days. */
  timeQuick: '' | 'all' | 'today' | '7d' | '30d'
  servicePointName: string
}

export const noFilter = (): ChargeOrderFilter => ({ payStatus: '', beginTime: '', endTime: '', timeQuick: 'all', servicePointName: '' })

const periodLengths = { all: 0, 'today': 1, '7d': 7, '30d': 30 }

export function daysOf(timeQuick: keyof typeof periodLengths) {
  const days = periodLengths[timeQuick]
  const toDay = (back: number) => days ? dayjs().subtract(back, 'day').format('YYYY-MM-DD') : ''
  return { timeQuick, beginTime: toDay(days - 1), endTime: toDay(0) }
}

export function toQuery(keyword: string, { payStatus, servicePointName, beginTime, endTime }: ChargeOrderFilter): ChargeOrderQuery {
  return {
    ...(keyword && { [/^\d{11}$/.test(keyword) ? 'phonenumber' : 'orderCode']: keyword }),
    ...(payStatus && { payStatus }),
    ...(servicePointName && { servicePointName }),
    ...(beginTime && { 'params[beginTime]': `${beginTime} 00:00:00` }),
    ...(endTime && { 'params[endTime]': `${endTime} 23:59:59` }),
  }
}
