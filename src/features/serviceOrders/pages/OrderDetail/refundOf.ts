import type { ServiceOrder } from '@/api/serviceOrder'

/** The refund in yuan: the service's own figure, else the paid amount less the part that is kept. */
export function refundOf({ refundMoney, realMoney, finallyRealMoney }: ServiceOrder) {
  if (refundMoney !== undefined && refundMoney !== null) return refundMoney
  if (finallyRealMoney === undefined || finallyRealMoney === null) return 0
  return Math.max(0, Number((Number(realMoney ?? 0) - Number(finallyRealMoney)).toFixed(2)))
}
