import type { Ref } from 'vue'
import { leaveFailureToCaller } from '@/api/failures'
import { payStates } from '@/api/states'
import { useDecision, type DecisiveFields } from '@/composables/useDecision'
import {
  listChargeOrderRefunds, listStaffChargeOrders, refundChargeOrder, refundStates, type ChargeOrder, type ChargeOrderRefund,
  type ChargeRefundRequest,
} from '@/features/servicePoint/api/chargeOrder'
import { sendOnce } from '@/services/sendOnce'
import { readUnanswered } from '@/services/unanswered'
import { toCents, toMoney } from '@/utils/money'
import { firstGiven } from '@/utils/shapes'

export function refundableOf({ finallyRealMoney, realMoney, refundMoney }: ChargeOrder) {
  const cents = firstGiven(finallyRealMoney) === undefined ? toCents(realMoney) - toCents(refundMoney) : toCents(finallyRealMoney)
  return Math.max(0, cents) / 100
}

export const canRefund = (order: ChargeOrder) =>
  [payStates.paid, payStates.refunded].includes(order.payStatus ?? '') && refundableOf(order) > 0

export const refundNumberOf = ({ refundNo, refundCode, id }: ChargeOrderRefund) => firstGiven(refundNo, refundCode, id) ?? '-'

/** If a field marked `true` has a new value, the staff must check the order before the refund. */
const decisiveFields: DecisiveFields<ChargeOrder> = {
  refundMoney: true, finallyRealMoney: true, realMoney: true, payStatus: true,
  id: false, orderCode: false, servicePointName: false, areaName: false, phonenumber: false, orderMoney: false, couponMoney: false,
  couponReason: false, createTime: false, payTime: false, remark: false, payWay: false, orderMethod: false, channelCode: false,
}

/** Loads the order again before a refund, because a colleague may have refunded a part of it. */
export const useSeenOrder = (order: Ref<ChargeOrder | undefined>) => useDecision(order, {
  decisiveFields,
  async reload(order) {
    const { orderCode } = order
    const { rows } = await listStaffChargeOrders({ pageNum: 1, pageSize: 10, orderCode })
    return rows.find(row => row.orderCode === orderCode) ?? order
  },
  describeChange: order => canRefund(order) ? '该订单有新的退款，可退金额有变化，请核对后再提交' : '该订单正在退款或已退完，不能再退',
})

const searchName = (orderCode?: string) => `refund:${orderCode}`
/** Whether the server may have made a refund of this order although no answer came. */
export const mayBeRefunded = (orderCode: string) => Boolean(readUnanswered()[searchName(orderCode)])

export const sendRefund = (
  order: ChargeOrder, { refundAmount, ...refund }: ChargeRefundRequest, check: () => Promise<unknown>,
) => sendOnce(
  { ...refund, refundAmount: toMoney(refundAmount) },
  async (sent) => {
    await check()
    await leaveFailureToCaller(() => refundChargeOrder({ ...sent, refundAmount }))
  },
  {
    name: searchName(order.orderCode),
    listFirst: true,
    list: async () => (await listChargeOrderRefunds(order.id)).map(row => ({
      id: refundNumberOf(row),
      refundAmount: toMoney(firstGiven(row.refundAmount, row.refundMoney, row.amt)),
      refundReason: firstGiven(row.refundReason, row.reason),
      refundStatus: row.refundStatus,
    })),
    isEnded: ({ refundStatus }) => refundStatus === refundStates.failed,
    // A colleague may have refunded the same amount for another reason.
    identifyBy: ['refundAmount', 'refundReason'],
    describeRow: row => `退款 ${row.refundAmount} 元`,
  },
)
