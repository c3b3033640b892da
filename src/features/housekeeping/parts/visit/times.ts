import type { WorkOrder } from '@/features/housekeeping/api/workOrder'
import dayjs from '@/platform/dayjs'
import { toMinutes } from '@/utils/clock'
import { formatDateTime } from '@/utils/dateTime'

type Visit = Pick<WorkOrder, 'appointmentTime'>

const partsOf = ({ appointmentTime }: Visit) => (appointmentTime ?? '').trim().split(/\s+/)

/** The text is empty if the visit is today or has no date. */
export function dayMessage(order: Visit) {
  const [day] = partsOf(order)
  const today = formatDateTime()
  if (!day || day === today) return ''
  return day < today ? '请联系客服人员补卡签到' : '未到服务当天，不可签到'
}

/** True if the time is within the hours of the visit, or if the order has no hours. */
export function isDueAt(now: number, order: Visit) {
  const [day, slot = ''] = partsOf(order)
  const [, from, to] = /^(\d{1,2}:\d{2})(?::\d{2})?-(\d{1,2}:\d{2})(?::\d{2})?$/.exec(slot) ?? []
  if (!from) return true
  const midnight = dayjs(day).valueOf()
  return now >= midnight + toMinutes(from) * 60000 && now <= midnight + toMinutes(to) * 60000
}
