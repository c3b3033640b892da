/*
 * Formats months, dates and house names for the fee pages. `formatMonths` merges neighbouring
 * months into ranges, which `formatMonthRange` writes out with `formatYearMonth`.
 */
import dayjs from '../../platform/dayjs.ts'

/**
 * Drops the leading zero: "03" becomes "3".
 */
const toNumber = (digits: string) => String(Number(digits))

export function formatYearMonth(text?: string) {
  const [year, month = ''] = (text ?? '').split('-')
  // An empty text gives '', since `year` is then empty.
  return year && `${year}年${toNumber(month)}月`
}

export function formatFullDate(text?: string) {
  // The first 10 characters are the date, so a time after it is ignored.
  const [year, month = '', day = ''] = (text ?? '').slice(0, 10).split('-')
  return year && `${year}年${toNumber(month)}月${toNumber(day)}日`
}

export function formatMonthRange(first?: string, last?: string) {
  if (!first && !last) return '暂无待缴账单'
  return first && last && first !== last ? `${formatYearMonth(first)}-${formatYearMonth(last)}` : formatYearMonth(first || last)
}

const monthsSince = (first: string, month: string) => dayjs(month).diff(first, 'month')

/** Returns a text such as "2025年12月、2026年11月-2026年12月". */
export function formatMonths(months: string[]) {
  const ranges: { first: string, last: string }[] = []
  for (const month of months.filter(Boolean).sort()) {
    const latest = ranges.at(-1)
    // Sorting comes first, so only the latest range can grow. A difference of 0 is a duplicate and
    // 1 is the next month, also from "2025-12" to "2026-01".
    if (latest && monthsSince(latest.last, month) <= 1) latest.last = month
    else ranges.push({ first: month, last: month })
  }
  return ranges.map(({ first, last }) => formatMonthRange(first, last)).join('、')
}

export const formatHouseTitle = ({ communityName = '', houseName = '' }: { communityName?: string, houseName?: string } = {}) =>
  communityName + houseName
