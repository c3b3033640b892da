/*
 * Defines the payments for service orders, prepaid cards and extra fees on a service order. For
 * each kind, a `to...Payment` function turns a record into the payment's input, `pay` sends the
 * request, and `queryOrder` loads the record again and reduces it to a shared payment state. The
 * `read...` functions make this reduction, and other code uses them too, so a change there also
 * changes what counts as paid outside the payment. Fees have their own record but belong to a
 * visit, whose id travels along in `extra`.
 */
import { queryServiceInfoById } from '@/api/service'
import { visitStates, type ServiceOrder } from '@/api/serviceOrder'
import { payStates } from '@/api/states'
import { formatAddress } from '@/platform/pages'
import { closed, open, paid, readPayStatus, type PaymentState } from '@/services/payment/answers'
import { defineOrderPayment, showPaidToast } from '@/services/payment/definePayment'
import { payChannelOf } from '@/services/payment/payChannelLabel'
import { buildPaymentResultUrl, homeAddress } from '@/services/payment/results'
import { cardPayStates, getServicePackageOrder, payServicePackageOrder, type CardOrder } from './api/cardOrder'
import {
  getServicePriceAdjustment, getUserOrder, payServicePriceAdjustment, payUserOrder,
} from './api/serviceOrder'

/**
 * The order's id is encoded because it becomes part of a page address.
 */
const resultActionsOf = (detailPage: string) => (orderId: string) =>
  ({ primaryAction: `${detailPage}?orderId=${encodeURIComponent(orderId)}`, secondaryAction: homeAddress })
export const serviceOrderResultActions = resultActionsOf('/pagesOrder/orderDetail')
export const cardOrderResultActions = resultActionsOf('/pagesOrder/cardOrder/orderDetail')

type PaymentFields = Pick<ServiceOrder, 'payStatus' | 'appointmentStatus' | 'payTime'>
/** `payStatus` may change later than `appointmentStatus`. */
export function readServiceOrder({ payStatus, appointmentStatus = '', payTime }: PaymentFields): PaymentState {
  // Any state beyond unpaid and cancelled proves the payment, so an accepted visit counts as paid
  // even while `payStatus` still says unpaid. A missing state becomes '' and leaves the decision
  // to `payStatus`.
  if (!['', visitStates.cancelled, visitStates.unpaid].includes(appointmentStatus)) return paid(payTime)
  const state = readPayStatus(payStatus, payTime)
  // A cancelled visit is closed unless `payStatus` shows that money was paid. That payment must
  // stay visible.
  return appointmentStatus === visitStates.cancelled && state.status !== 'paid' ? closed() : state
}
/**
 * This stays true for visits in a refund state, because `readServiceOrder` counts them as paid.
 */
export const isBooked = (order: PaymentFields) => readServiceOrder(order).status === 'paid'

/**
 * The cancelled state must be caught first, because `readPayStatus` knows the values of
 * `payStates`, which differ from those of cards.
 */
export const readCardOrder = ({ payStatus }: Pick<CardOrder, 'payStatus'>) =>
  payStatus === cardPayStates.cancelled ? closed() : readPayStatus(payStatus)

interface Named { subject: string }

export const useServicePayment = defineOrderPayment<Named>('service-order', {
  scene: 'order',
  webviewTitle: '订单支付',
  returnsOrder: true,
  pay: ({ number }, way, code) => payUserOrder({ orderId: number, ...way }, code),
  async queryOrder({ number }) {
    // The request is quiet because it only checks the payment. If there is no record, the result
    // is empty rather than a state.
    const order = await getUserOrder(number, { quiet: true })
    return order && { ...readServiceOrder(order), payChannel: payChannelOf(order) }
  },
  resultActions: serviceOrderResultActions,
})

/**
 * For example, option "12" at "2026-05-01 09:00" gives "12:2026-05-01 09:00". Two orders for the
 * same option and time share this name.
 */
export const visitName = ({ specificationId, appointmentTime }: Pick<ServiceOrder, 'specificationId' | 'appointmentTime'>) =>
  `${specificationId}:${appointmentTime}`

/** `realMoney` may be 0 or missing before the payment. */
export const dueOf = ({ realMoney, orderMoney }: Pick<ServiceOrder, 'realMoney' | 'orderMoney'>) =>
  Number(realMoney) || Number(orderMoney) || 0

export const toServicePayment = (order: ServiceOrder) => ({
  number: order.id,
  subject: visitName(order),
  amount: dueOf(order),
  timeLeft: order.payTimeOutCountDown,
  extra: { appointmentTime: order.appointmentTime, serviceId: order.serviceId },
})

export async function listServiceMethods(serviceId?: string) {
  // A failed request only costs the user the UnionPay choice. Without a service id, no request is
  // sent.
  const service = serviceId && await queryServiceInfoById(serviceId, { showErrorToast: false }).catch(() => undefined)
  const hasUnionPay = service && service.unionPayDiscountEnabled?.toUpperCase() === 'Y'
  return ['wechat', 'alipay', ...(hasUnionPay ? ['unionpay'] : [])]
}

export const useCardPayment = defineOrderPayment<Named>('card-order', {
  scene: 'card',
  webviewTitle: '购卡支付',
  subtitle: '请选择支付方式',
  returnsOrder: true,
  pay: ({ number }, way, code) => payServicePackageOrder({ orderId: number, ...way, code }),
  async queryOrder({ number }) {
    const order = await getServicePackageOrder(number, { quiet: true })
    return order && { ...readCardOrder(order), payChannel: payChannelOf(order) }
  },
  resultActions: cardOrderResultActions,
})

/**
 * A missing `packageId` is replaced by the order's id, so the subject isn't undefined. If
 * `orderMoney` is 0 or missing and `realMoney` is 88, the amount is 88.
 */
export const toCardPayment = ({ id, packageId = id, orderMoney, realMoney, payTimeOutCountDown }: CardOrder) =>
  ({ number: id, subject: packageId, amount: Number(orderMoney) || Number(realMoney) || 0, timeLeft: payTimeOutCountDown })

/**
 * Whatever is neither paid nor read as failed counts as open, including a missing `payStatus`.
 */
export function readAdjustment({ payStatus }: { payStatus?: string }): PaymentState {
  if (payStatus === payStates.paid) return paid()
  // The user has begun another change of the order, so this fee can't be paid any more.
  return readPayStatus(payStatus).status === 'failed' ? closed('这笔费用已失效，请返回订单重新操作') : open
}

/** "difference" is the payment for extra work. */
export type Adjustment = 'difference' | 'reschedule' | 'cardRefund'

/**
 * Only an earlier release has stored `targetOrder` and `showsChange`. In March 2027, delete both. `isDifference` is then
 * `adjustment === 'difference'`.
 */
const readExtra = ({ visit, adjustment, targetOrder, showsChange }: Record<string, unknown> = {}) =>
  ({ visit: String(visit ?? targetOrder), isDifference: adjustment ? adjustment === 'difference' : !showsChange })

export const useAdjustmentPayment = defineOrderPayment<Named>('price-adjustment', {
  scene: 'order',
  webviewTitle: '订单支付',
  returnsOrder: true,
  pay: ({ number }, way, code) => payServicePriceAdjustment({ priceAdjustmentsId: number, ...way, code }),
  async queryOrder({ number }) {
    const record = await getServicePriceAdjustment(number, { quiet: true })
    return record && { ...readAdjustment(record), payChannel: payChannelOf(record) }
  },
  // The number of this payment is the fee's id, so the links to the order need `visit` instead. A
  // retry reuses the same fee record.
  resultActions: (priceAdjustmentsId, { visit, adjustment, amount }) => ({
    ...serviceOrderResultActions(String(visit)),
    retryAction: formatAddress({
      path: 'pagesOrder/makePricePay',
      query: { orderId: String(visit), priceAdjustmentsId, prices: String(amount), redirectType: String(adjustment) },
    }),
  }),
  // Extra work gets a result page, while the other fees lead straight back to the order. `number`
  // must follow the spread, or the page would get the fee's id instead of the visit's.
  successPage({ extra, ...payment }) {
    const { visit, isDifference } = readExtra(extra)
    return isDifference
      ? buildPaymentResultUrl({ ...payment, status: 'success', number: visit })
      : serviceOrderResultActions(visit).primaryAction
  },
  isLastPage: true,
  // For extra work this is true at once and no toast appears, as the result page already reports
  // the success.
  toastSuccess: ({ extra }) => readExtra(extra).isDifference || showPaidToast(),
})

/** The name by which the app finds an extra payment, because each try may create a new record. */
export const adjustmentName = (visit: string, adjustment: Adjustment) => `${visit}:${adjustment}`

/**
 * `readExtra` reads `visit` and `adjustment` back after the payment, so both keys must keep their
 * names. Visit "12" with "reschedule" gets the subject "12:reschedule".
 */
export const toAdjustmentPayment = (priceAdjustmentsId: string, visit: string, adjustment: Adjustment, amount: number | string) =>
  ({ number: priceAdjustmentsId, subject: adjustmentName(visit, adjustment), amount, extra: { visit, adjustment } })
