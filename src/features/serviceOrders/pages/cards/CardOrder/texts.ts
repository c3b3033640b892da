/*
 * Turns the amounts and dates of a card order into the price of one card and the text for its
 * validity, with fallbacks for missing fields.
 */
import type { CardOrder } from '@/features/serviceOrders/api/cardOrder'
import { withoutSeconds } from '@/utils/dateTime'
import { firstGiven } from '@/utils/shapes'

export function unitPriceOf({ price, orderMoney, realMoney, buyQuantity }: CardOrder) {
  // A quantity of 0 counts as 1; otherwise 12.5 / 0 would be infinite and end up as 0.
  const amount = Number(firstGiven(price, Number(firstGiven(orderMoney, realMoney, 0)) / (buyQuantity || 1)))
  return Number.isFinite(amount) ? Number(amount.toFixed(2)) : 0
}

export function daysOf({ purchaseTime, invalidEndDate }: CardOrder) {
  const [from, to] = [purchaseTime, invalidEndDate].map(time => withoutSeconds(time).slice(0, 10).replaceAll('-', '.'))
  if (!to) return from || '暂无有效期'
  if (!from) return `有效期至 ${to}`
  // Drops a repeated year: 2026.03.01-08.28.
  return `${from}-${from.slice(0, 4) === to.slice(0, 4) ? to.slice(5) : to}`
}
