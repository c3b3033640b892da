import type { ServiceOrder } from '@/api/serviceOrder'

/** The refund in yuan. If the server doesn't send it, it is the paid amount minus `finallyRealMoney`, the part that isn't refunded. */
export function refundOf({ refundMoney, realMoney, finallyRealMoney }: ServiceOrder) {
  if (refundMoney !== undefined && refundMoney !== null) return refundMoney
  if (finallyRealMoney === undefined || finallyRealMoney === null) return 0
  return Math.max(0, Number((Number(realMoney ?? 0) - Number(finallyRealMoney)).toFixed(2)))
}
