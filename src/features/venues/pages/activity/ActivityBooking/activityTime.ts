import { hasBegun, type OpeningHours } from '@/features/venues/openingHours'
import { toClock, toMinutes } from '@/utils/clock'

/** The start and the length of a booking. A package always keeps its full length. */
interface ActivityTime {
  start: string
  hours: number
  byPackage: boolean
}

/**
 * Returns start and end in minutes after midnight. `isTailShort` means that the booking ends early, because less than an hour is left
 * before closing time.
 */
export function resolveActivityTimeRange({ close }: OpeningHours, { start, hours, byPackage }: ActivityTime) {
  if (!start) return undefined
  const from = toMinutes(start)
  const wanted = from + hours * 60
  const left = close - from
  const isTailShort = !byPackage && left > 0 && left < 60
  return { from, to: isTailShort ? Math.min(close, wanted) : wanted, isTailShort }
}

/** Returns the reason why this time can't be booked, or nothing if it can. */
export function checkActivityTime(opening: OpeningHours, date: string, time: ActivityTime) {
  const range = resolveActivityTimeRange(opening, time)
  if (!range) return '请选择预约时间'
  const [open, close] = [opening.open, opening.close].map(toClock)
  if (range.from < opening.open) return `开始时间需在开放时间 ${open}-${close} 内`
  if (range.from >= opening.close) return `开始时间需早于开放截止时间 ${close}`
  if (range.to > opening.close) return `结束时间需在开放时间 ${open}-${close} 内`
  if (hasBegun(date, time.start)) return '开始时间不能早于当前时间'
}
