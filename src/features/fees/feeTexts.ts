/** How the pages of property fees write months, periods and houses. */

const toNumber = (digits: string) => String(Number(digits))

/** "2025-03" as 2025年3月. */
export function formatYearMonth(text?: string) {
  const [year, month = ''] = (text ?? '').split('-')
  return year && `${year}年${toNumber(month)}月`
}

/** "2025-03-07" as 2025年3月7日. */
export function formatFullDate(text?: string) {
  const [year, month = '', day = ''] = (text ?? '').slice(0, 10).split('-')
  return year && `${year}年${toNumber(month)}月${toNumber(day)}日`
}

export function formatMonthRange(first?: string, last?: string) {
  if (!first && !last) return '暂无待缴账单'
  return first && last && first !== last ? `${formatYearMonth(first)}-${formatYearMonth(last)}` : formatYearMonth(first || last)
}

export const formatHouseTitle = ({ communityName = '', houseName = '' }: { communityName?: string, houseName?: string } = {}) =>
  communityName + houseName
