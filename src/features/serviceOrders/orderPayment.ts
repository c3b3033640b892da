/** How the app's own orders are paid. */
import { queryServiceInfoById } from '@/api/service'
import { formatAddress } from '@/platform/pages'
import { closedState, payState, toCardOrderPayState, toServiceOrderPayState } from '@/services/payment/answers'
import { defineOrderPayment } from '@/services/payment/definePayment'
import { buildPaymentResultUrl, homeAddress } from '@/services/payment/results'
import { getServicePackageOrder, payServicePackageOrder } from './api/cardOrder'
import {
  getServicePriceAdjustment, getUserOrder, payServicePriceAdjustment, payUserOrder,
} from './api/serviceOrder'

const resultActionsOf = (detailPage: string) => (orderId: string) =>
  ({ primaryAction: `${detailPage}?orderId=${encodeURIComponent(orderId)}`, secondaryAction: homeAddress })
export const serviceOrderResultActions = resultActionsOf('/pagesOrder/orderDetail')
export const cardOrderResultActions = resultActionsOf('/pagesOrder/cardOrder/orderDetail')

export const serviceOrderPayment = defineOrderPayment('service-order', {
  scene: 'order',
  webviewTitle: '订单支付',
  pay: ({ orderId }, way, code) => payUserOrder({ orderId, ...way }, code),
  async queryOrder({ outTradeNo }) {
    const order = await getUserOrder(outTradeNo, { quiet: true })
    return order && toServiceOrderPayState(order, outTradeNo)
  },
  resultActions: serviceOrderResultActions,
})

/** The cashier's methods for a service: UnionPay only where its discount is switched on. */
export async function listServiceMethods(serviceId?: string) {
  const service = serviceId && await queryServiceInfoById(serviceId, { showErrorToast: false }).catch(() => undefined)
  const hasUnionPay = service && service.unionPayDiscountEnabled?.toUpperCase() === 'Y'
  return ['wechat', 'alipay', ...(hasUnionPay ? ['unionpay'] : [])]
}

export const cardOrderPayment = defineOrderPayment('card-order', {
  scene: 'card',
  webviewTitle: '购卡支付',
  pay: ({ orderId }, way, code) => payServicePackageOrder({ orderId, ...way, code }),
  async queryOrder({ outTradeNo }) {
    const order = await getServicePackageOrder(outTradeNo, { quiet: true })
    return order?.payStatus === '2' ? closedState(outTradeNo) : order && toCardOrderPayState(order, outTradeNo)
  },
  resultActions: cardOrderResultActions,
})

/** Unlike an order, an extra payment that was given back isn't paid. */
export function toPriceAdjustmentPayState({ id, payStatus }: { id?: string, payStatus?: string }, outTradeNo: string = id ?? '') {
  const status = ({ 3: 'success', 2: 'fail', 0: 'fail' } as const)[payStatus ?? ''] ?? 'pending'
  return payState(status, outTradeNo)
}

/**
 * A price difference, or the fee of a new date or of a refund. It goes by its own number; `extra` names the `targetOrder`
 * that it changes, and says whether that order `showsChange`, as after a fee, or the result page tells of the payment. The
 * pages of that order ask for all of its payments.
 */
export const priceAdjustmentPayment = defineOrderPayment('price-adjustment', {
  scene: 'order',
  webviewTitle: '订单支付',
  pay: ({ orderId }, way, code) => payServicePriceAdjustment({ priceAdjustmentsId: orderId, ...way, code }),
  async queryOrder({ outTradeNo }) {
    const record = await getServicePriceAdjustment(outTradeNo, { quiet: true })
    return record && toPriceAdjustmentPayState(record, outTradeNo)
  },
  subjectOf: (priceAdjustmentsId, { targetOrder }) => `${targetOrder}:${priceAdjustmentsId}`,
  resultActions: (priceAdjustmentsId, { targetOrder, showsChange, amount }) => ({
    ...serviceOrderResultActions(String(targetOrder)),
    retryAction: formatAddress({
      path: 'pagesOrder/makePricePay',
      query: {
        orderId: String(targetOrder), priceAdjustmentsId, prices: String(amount),
        ...(showsChange ? { redirectType: 'reschedule' } : {}),
      },
    }),
  }),
  successPage: ({ extra, ...payment }) => extra?.showsChange
    ? serviceOrderResultActions(String(extra.targetOrder)).primaryAction
    : buildPaymentResultUrl({ ...payment, status: 'success', outTradeNo: String(extra?.targetOrder) }),
  isLastPage: true,
})
