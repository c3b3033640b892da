import type { ChargeOrderQuery } from '@/features/servicePoint/api/chargeOrder'
import dayjs from '@/platform/dayjs'

/** The filter of the list. The search text is separate. */
export interface ChargeOrderFilter {
  /** Empty means all statuses. */
  payStatus: string
  /** "YYYY-MM-DD", or empty. */
  beginTime: string
  endTime: string
  /** The period that the user chose with a button. Empty if they chose the days themselves. */
  timeQuick: '' | 'all' | 'today' | '7d' | '30d'
  servicePointName: string
}

export const noFilter = (): ChargeOrderFilter => ({ payStatus: '', beginTime: '', endTime: '', timeQuick: 'all', servicePointName: '' })

/** The length of each period in days. 0 means that all days count. */
const periodLengths = { all: 0, 'today': 1, '7d': 7, '30d': 30 }

/** Returns the first and the last day of a period that ends today. For "all", both are empty. */
export function daysOf(timeQuick: keyof typeof periodLengths) {
  const days = periodLengths[timeQuick]
  const toDay = (back: number) => days ? dayjs().subtract(back, 'day').format('YYYY-MM-DD') : ''
  return { timeQuick, beginTime: toDay(days - 1), endTime: toDay(0) }
}

/** Creates the query without empty fields. A search text of 11 digits is a phone number, any other text is an order number. */
export function toQuery(keyword: string, { payStatus, servicePointName, beginTime, endTime }: ChargeOrderFilter): ChargeOrderQuery {
  return {
    ...(keyword && { [/^\d{11}$/.test(keyword) ? 'phonenumber' : 'orderCode']: keyword }),
    ...(payStatus && { payStatus }),
    ...(servicePointName && { servicePointName }),
    ...(beginTime && { 'params[beginTime]': `${beginTime} 00:00:00` }),
    ...(endTime && { 'params[endTime]': `${endTime} 23:59:59` }),
  }
}
