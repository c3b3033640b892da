import type { ServiceCharge } from '@/api/service'
import { toMoney } from '@/utils/money'

/** A price without its sign, which some come with. */
export const plainPrice = (charge?: ServiceCharge) => String(charge?.chargesValue ?? '').replace(/[¥￥]/g, '').trim()

/** What the buy button says: a single price is named at once. */
export function buyText(charges: ServiceCharge[]) {
  if (charges.length !== 1) return '立即预约'
  const price = plainPrice(charges[0])
  const amount = Number(price)
  return `立刻抢购 ¥${Number.isFinite(amount) ? toMoney(amount) : price}`
}
