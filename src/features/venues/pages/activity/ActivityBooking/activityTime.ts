import { overlapsTaken } from '@/features/venues/hourUsage'
import { firstStart, hasBegun, type OpeningHours } from '@/features/venues/openingHours'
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
  return { from, to: isTailShort ? Math.min(close, wanted) : wanted, isTailShort }
}

export function checkActivityTime(opening: OpeningHours, date: string, time: ActivityTime) {
  const range = resolveActivityTimeRange(opening, time)
  if (!range) return '今日已过开放时间，请选择其他日期'
  const [open, close] = [opening.open, opening.close].map(toClock)
  if (range.from < opening.open) return `开始时间需在开放时间 ${open}-${close} 内`
  if (range.from >= opening.close) return `开始时间需早于开放截止时间 ${close}`
  if (range.to > opening.close) return `结束时间需在开放时间 ${open}-${close} 内`
  if (hasBegun(date, time.start)) return '开始时间不能早于当前时间'
}

/** Returns the first start at which the whole booking fits, or the earliest start if it fits nowhere. */
export function suggestStart(opening: OpeningHours, date: string, hours: number, taken: number[]) {
  const earliest = firstStart(opening, date)
  const fits = (start: string) => start >= earliest && start < '24:00'
    && !checkActivityTime(opening, date, { start, hours, byPackage: true })
    && !overlapsTaken(taken, start, toClock(toMinutes(start) + hours * 60))
  return [earliest, ...taken.map(hour => toClock((hour + 1) * 60))].find(fits) ?? earliest
}
