/*
 * Builds the text for a card's validity; the start appears only if it is known and falls on
 * another day than the end.
 */
import type { CardOrder } from '@/features/serviceOrders/api/cardOrder'
import { withoutSeconds } from '@/utils/dateTime'

export function validityOf({ purchaseTime, invalidEndDate }: Pick<CardOrder, 'purchaseTime' | 'invalidEndDate'>) {
  const [from, to] = [withoutSeconds(purchaseTime), withoutSeconds(invalidEndDate)]
  if (!to) return '暂无有效期'
  return from && from.slice(0, 10) !== to.slice(0, 10) ? `${from} 至 ${to}` : `至 ${to}`
}
