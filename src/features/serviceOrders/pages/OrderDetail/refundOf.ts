import type { ServiceOrder } from '@/api/serviceOrder'

/** `finallyRealMoney` is the part of the payment that isn't refunded, in yuan. */
export function refundOf({ refundMoney, realMoney, finallyRealMoney }: ServiceOrder) {
  if (refundMoney !== undefined) return refundMoney
  if (finallyRealMoney === undefined) return 0
  return Math.max(0, Number((Number(realMoney ?? 0) - Number(finallyRealMoney)).toFixed(2)))
}
