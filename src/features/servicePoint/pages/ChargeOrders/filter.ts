import type { ChargeOrderQuery } from '@/features/servicePoint/api/chargeOrder'
import dayjs from '@/platform/dayjs'

/** The filter of the list, beside the searched words. */
export interface ChargeOrderFilter {
  /** Empty for all. */
  payStatus: string
  /** "YYYY-MM-DD", or empty. */
  beginTime: string
  endTime: string
  /** The span that was chosen with one tap. Empty once the user has picked a day. */
  timeQuick: '' | 'all' | 'today' | '7d' | '30d'
  servicePointName: string
}

export const noFilter = (): ChargeOrderFilter => ({ payStatus: '', beginTime: '', endTime: '', timeQuick: 'all', servicePointName: '' })

const spans = { all: 0, 'today': 1, '7d': 7, '30d': 30 }

/** The first and the last day of a span that ends today. */
export function daysOf(timeQuick: keyof typeof spans) {
  const days = spans[timeQuick]
  const toDay = (back: number) => days ? dayjs().subtract(back, 'day').format('YYYY-MM-DD') : ''
  return { timeQuick, beginTime: toDay(days - 1), endTime: toDay(0) }
}

/** Only fields with a value are sent. 11 digits are searched as a phone number, anything else as an order's number. */
export function toQuery(keyword: string, { payStatus, servicePointName, beginTime, endTime }: ChargeOrderFilter): ChargeOrderQuery {
  return {
    ...(keyword && { [/^\d{11}$/.test(keyword) ? 'phonenumber' : 'orderCode']: keyword }),
    ...(payStatus && { payStatus }),
    ...(servicePointName && { servicePointName }),
    ...(beginTime && { 'params[beginTime]': `${beginTime} 00:00:00` }),
    ...(endTime && { 'params[endTime]': `${endTime} 23:59:59` }),
  }
}
