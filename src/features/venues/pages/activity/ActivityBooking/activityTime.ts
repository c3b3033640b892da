/*
 * Turns a start and a length into minutes after midnight, and finds the first reason why they
 * can't be booked.
 */
import { hasBegun, type OpeningHours } from '@/features/venues/openingHours'
import { toClock, toMinutes } from '@/utils/clock'

interface ActivityTime {
  start: string
  hours: number
  byPackage: boolean
}

/** `isTailShort` means that the booking ends early, because less than an hour is left before closing time. */
export function resolveActivityTimeRange({ close }: OpeningHours, { start, hours, byPackage }: ActivityTime) {
  if (!start) return undefined
  const from = toMinutes(start)
  const wanted = from + hours * 60
  const left = close - from
  const isTailShort = !byPackage && left > 0 && left < 60
  // If closing is at 22:00, one hour from 21:30 ends at 1320 instead of 1350. In other cases `to`
  // may lie after closing time, which `checkActivityTime` reports.
  return { from, to: isTailShort ? Math.min(close, wanted) : wanted, isTailShort }
}

export function checkActivityTime(opening: OpeningHours, date: string, time: ActivityTime) {
  const range = resolveActivityTimeRange(opening, time)
  // An empty start means that no start is left on this day.
  if (!range) return '今日已过开放时间，请选择其他日期'
  const [open, close] = [opening.open, opening.close].map(toClock)
  if (range.from < opening.open) return `开始时间需在开放时间 ${open}-${close} 内`
  if (range.from >= opening.close) return `开始时间需早于开放截止时间 ${close}`
  if (range.to > opening.close) return `结束时间需在开放时间 ${open}-${close} 内`
  if (hasBegun(date, time.start)) return '开始时间不能早于当前时间'
}
