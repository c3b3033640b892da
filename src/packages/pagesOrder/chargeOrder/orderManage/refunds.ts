import {
  listChargeOrderRefunds, refundChargeOrder, type ChargeOrder, type ChargeOrderRefund, type ChargeRefundRequest,
} from '@/api/chargeOrder'
import { isUnanswered } from '@/api/request'
import { wait } from '@/platform/timers'
import { toCents } from '@/utils/money'
import { firstGiven } from '@/utils/shapes'

/** Yuan. Without the service's own figure, what was paid and not yet given back. */
export function refundableOf({ finallyRealMoney, realMoney, refundMoney }: ChargeOrder) {
  const cents = firstGiven(finallyRealMoney) === undefined ? toCents(realMoney) - toCents(refundMoney) : toCents(finallyRealMoney)
  return Math.max(0, cents) / 100
}

export const canRefund = (order: ChargeOrder) => ['3', '4'].includes(String(order.payStatus)) && refundableOf(order) > 0

export const numberOf = ({ refundNo, refundCode, id }: ChargeOrderRefund) => String(firstGiven(refundNo, refundCode, id) ?? '-')

const listNumbers = async ({ id }: ChargeOrder) => (await listChargeOrderRefunds(id, { quiet: true })).map(numberOf)

/** The refunds that orders had before one that nobody answered. */
const unanswered = new Map<string, string[]>()

async function hasArrived(order: ChargeOrder) {
  const before = unanswered.get(order.orderCode)
  if (!before || (await listNumbers(order)).every(number => before.includes(number))) return false
  unanswered.delete(order.orderCode)
  return true
}

/**
 * Sends a refund once: when its answer is lost, the order's refunds tell whether it has arrived, and before they do, no
 * other one is sent. Answers whether it was an earlier one that had arrived.
 */
export async function sendRefund(order: ChargeOrder, refund: ChargeRefundRequest) {
  if (await hasArrived(order)) return true
  const before = await listNumbers(order)
  try {
    await refundChargeOrder(refund)
  } catch (error) {
    if (!isUnanswered(error)) throw error
    unanswered.set(order.orderCode, before)
    for (let asked = 0; asked < 3; asked++) {
      await wait(1000)
      if (await hasArrived(order).catch(() => false)) return false
    }
    throw error
  }
  unanswered.delete(order.orderCode)
  return false
}
