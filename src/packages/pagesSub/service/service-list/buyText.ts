import type { ServiceCharge } from '@/api/service'

/** What the buy button says: a single price is named at once. */
export function buyText(charges: ServiceCharge[]) {
  if (charges.length !== 1) return '立即预约'
  const price = String(charges[0].chargesValue ?? '').replace(/[¥￥]/g, '').trim()
  const amount = Number(price)
  return `立刻抢购 ¥${Number.isFinite(amount) ? amount.toFixed(2) : price}`
}
