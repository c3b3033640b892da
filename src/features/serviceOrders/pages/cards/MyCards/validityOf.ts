import type { CardOrder } from '@/features/serviceOrders/api/cardOrder'
import { withoutSeconds } from '@/utils/dateTime'

/** Writes from when until when a card is valid. If both are on the same day, or the start is unknown, only the end is written. */
export function validityOf({ purchaseTime, invalidEndDate }: Pick<CardOrder, 'purchaseTime' | 'invalidEndDate'>) {
  const [from, to] = [withoutSeconds(purchaseTime), withoutSeconds(invalidEndDate)]
  if (!to) return '暂无有效期'
  return from && from.slice(0, 10) !== to.slice(0, 10) ? `${from} 至 ${to}` : `至 ${to}`
}
