import {
  listChargeOrderRefunds, refundChargeOrder, type ChargeOrder, type ChargeOrderRefund, type ChargeRefundRequest,
} from '@/api/chargeOrder'
import { sendOnce } from '@/services/sendOnce'
import { toCents } from '@/utils/money'
import { firstGiven } from '@/utils/shapes'

/** Yuan. Without the service's own figure, what was paid and not yet given back. */
export function refundableOf({ finallyRealMoney, realMoney, refundMoney }: ChargeOrder) {
  const cents = firstGiven(finallyRealMoney) === undefined ? toCents(realMoney) - toCents(refundMoney) : toCents(finallyRealMoney)
  return Math.max(0, cents) / 100
}

export const canRefund = (order: ChargeOrder) => ['3', '4'].includes(String(order.payStatus)) && refundableOf(order) > 0

export const numberOf = ({ refundNo, refundCode, id }: ChargeOrderRefund) => String(firstGiven(refundNo, refundCode, id) ?? '-')

/** Answers whether an earlier refund, which nobody had answered, took the place of this one. */
export const sendRefund = (order: ChargeOrder, refund: ChargeRefundRequest) => sendOnce(
  `refund:${order.orderCode}`,
  async () => (await listChargeOrderRefunds(order.id, { quiet: true })).map(numberOf),
  () => refundChargeOrder(refund),
)
