/**
 * Fixed example data for a community, its houses and their bills.
 */
export const community = '江畔云庭'

export const houses = [
  { doorId: '1', doorNumber: '1幢203室', unpaidAmount: 500.32, billTitle: '2025年10月—2025年11月' },
  { doorId: '2', doorNumber: 'A区203', unpaidAmount: 0, billTitle: '2025年09月-2025年11月' },
]

/**
 * Each call creates new objects, so a changed `checked` doesn't carry over into the next list.
 */
export const createBills = () => [
  { date: '2025年 11月', amount: 500.32, unpaidAmount: 255.32, checked: false },
  { date: '2025年 10月', amount: 520.32, unpaidAmount: 215.32, checked: false },
  ...[9, 8, 7, 6, 5, 4].map(month => ({ date: `2025年 ${month}月`, amount: 500.32, unpaidAmount: 0, checked: false })),
]
