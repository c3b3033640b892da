import type { ServiceOrder } from '@/api/serviceOrder'

/** What a resident gets back, in yuan: what the service says, or what was paid less what is kept. */
export function refundOf({ refundMoney, realMoney, finallyRealMoney }: ServiceOrder) {
  if (refundMoney !== undefined && refundMoney !== null) return refundMoney
  if (finallyRealMoney === undefined || finallyRealMoney === null) return 0
  return Math.max(0, Number((Number(realMoney ?? 0) - Number(finallyRealMoney)).toFixed(2)))
}
