/** Pays the app's own orders: a page passes its popup, the order and its amount, and hears how it ended. */
import { getServicePackageOrder, payServicePackageOrder } from '@/api/cardOrder'
import type { ApiResult } from '@/api/request'
import { queryServiceInfoById } from '@/api/service'
import { getServicePriceAdjustment, getUserOrder, payServicePriceAdjustment, payUserOrder, type PayWay } from '@/api/serviceOrder'
import type { PaymentScene } from './paymentChannels'
import {
  buildPaymentResultUrl, CARD_ORDER_PENDING_KEY, isPaymentFailed, payState, PRICE_ADJUSTMENT_PENDING_KEY,
  recoverPendingPayment, SERVICE_ORDER_PENDING_KEY, toCardOrderPayState, toServiceOrderPayState,
  type AskedPayment, type OnlinePaymentOptions, type PaymentResult,
} from './paymentFlow'
import { fetchWalletBalance, unifiedPay, type PaymentPopupRef, type PaymentRequest } from './unifiedPayment'

type Id = string | number

export interface OrderPaymentOptions extends
  Pick<PaymentRequest, 'title' | 'subtitle' | 'fetchBalance' | 'timeLeft' | 'chosenChannelCode'>,
  Partial<Pick<OnlinePaymentOptions, 'pendingKey' | 'webviewTitle' | 'successRedirect' | 'resultActions' | 'replaceCurrentPage'>> {
  /** Yuan. */
  amount: number | string
}

interface OrderEndpoints {
  scene: PaymentScene
  pay: (way: PayWay, code?: string) => Promise<ApiResult>
  query: OnlinePaymentOptions['queryOrder']
  extra?: Record<string, unknown>
  paymentMethods?: string[]
}

/** The server takes the money from the balance before it answers, also when the answer doesn't say so. */
export function markBalancePayRoute(answer: ApiResult): ApiResult {
  if (isPaymentFailed(answer)) return answer
  const data = answer.data as { payRoute?: string } | null
  return { ...answer, data: { ...data, payRoute: data?.payRoute || 'BALANCE' } }
}

/** What every order has in common; the roads of other orders start here too. */
export function payOrder(popup: PaymentPopupRef, orderId: Id, options: OrderPaymentOptions, order: OrderEndpoints) {
  const amount = Number(options.amount) || 0
  const { title = '确认支付', subtitle, fetchBalance = fetchWalletBalance, timeLeft, chosenChannelCode, replaceCurrentPage = true } = options
  return unifiedPay(popup, {
    scene: order.scene,
    amount,
    title,
    ...(subtitle && { subtitle }),
    fetchBalance,
    timeLeft,
    chosenChannelCode,
    payBalance: async ({ payChannel }) => markBalancePayRoute(await order.pay({ payChannel })),
    payOnline: {
      scene: 'order',
      orderId,
      amount,
      pendingKey: options.pendingKey,
      webviewTitle: options.webviewTitle,
      createOrder: ({ payChannelCode, code }) => order.pay({ channelCode: payChannelCode }, code),
      queryOrder: order.query,
      successRedirect: options.successRedirect,
      resultActions: options.resultActions,
      extra: { amount, ...order.extra },
      replaceCurrentPage,
      paymentMethods: order.paymentMethods,
    },
  })
}

/** Asks for service orders by their id, also for one that was left open. */
export async function queryServiceOrderPayState({ outTradeNo }: AskedPayment) {
  const order = await getUserOrder(outTradeNo, { quiet: true })
  return order && toServiceOrderPayState(order, outTradeNo)
}

export const recoverServiceOrderPayment = () => recoverPendingPayment({
  pendingKey: SERVICE_ORDER_PENDING_KEY, queryOrder: queryServiceOrderPayState, successRedirect: buildServiceOrderResultUrl,
})

export const recoverPriceAdjustmentPayment = () =>
  recoverPendingPayment({ pendingKey: PRICE_ADJUSTMENT_PENDING_KEY, queryOrder: queryPriceAdjustmentPayState })

export async function queryCardOrderPayState({ outTradeNo }: AskedPayment) {
  const order = await getServicePackageOrder(outTradeNo, { quiet: true })
  return order && toCardOrderPayState(order, outTradeNo)
}

/** Unlike an order, an extra payment that was given back isn't paid. */
export function toPriceAdjustmentPayState({ id, payStatus }: { id?: Id, payStatus?: Id }, outTradeNo: Id = id ?? '') {
  const status = ({ 3: 'success', 2: 'fail', 0: 'fail' } as const)[String(payStatus)] ?? 'pending'
  return payState(status, outTradeNo)
}

async function queryPriceAdjustmentPayState({ outTradeNo }: AskedPayment) {
  const record = await getServicePriceAdjustment(outTradeNo, { quiet: true })
  return record && toPriceAdjustmentPayState(record, outTradeNo)
}

/** The methods that a service takes; UnionPay only where its discount is switched on. */
const methodsOf = (unionPayDiscountEnabled?: string) =>
  unionPayDiscountEnabled ? ['wechat', 'alipay', ...(unionPayDiscountEnabled === 'Y' ? ['unionpay'] : [])] : undefined

export function payServiceOrder(popup: PaymentPopupRef, { orderId, paymentMethods, unionPayDiscountEnabled, ...options }:
  OrderPaymentOptions & { orderId: Id, paymentMethods?: string[], unionPayDiscountEnabled?: string }) {
  return payOrder(popup, orderId, {
    pendingKey: SERVICE_ORDER_PENDING_KEY,
    webviewTitle: '订单支付',
    successRedirect: buildServiceOrderResultUrl,
    resultActions: serviceOrderResultActions(orderId),
    ...options,
  }, {
    scene: 'order',
    pay: (way, code) => payUserOrder({ orderId, ...way }, code),
    query: queryServiceOrderPayState,
    paymentMethods: paymentMethods?.length ? paymentMethods : methodsOf(unionPayDiscountEnabled),
  })
}

export function payCardOrder(popup: PaymentPopupRef, { orderId, ...options }: OrderPaymentOptions & { orderId: Id }) {
  return payOrder(popup, orderId, {
    pendingKey: CARD_ORDER_PENDING_KEY,
    webviewTitle: '购卡支付',
    successRedirect: buildCardOrderResultUrl,
    resultActions: cardOrderResultActions(orderId),
    ...options,
  }, {
    scene: 'card',
    pay: (way, code) => payServicePackageOrder({ orderId, ...way, code }),
    query: queryCardOrderPayState,
  })
}

/** A price difference, or the fee of a new date or of a refund. Without a success target the page stays. */
export function payPriceAdjustment(popup: PaymentPopupRef, { priceAdjustmentsId, ...options }:
  OrderPaymentOptions & { priceAdjustmentsId: Id }) {
  return payOrder(popup, priceAdjustmentsId, {
    pendingKey: PRICE_ADJUSTMENT_PENDING_KEY,
    webviewTitle: '订单支付',
    ...options,
  }, {
    scene: 'order',
    pay: (way, code) => payServicePriceAdjustment({ priceAdjustmentsId, ...way, code }),
    query: queryPriceAdjustmentPayState,
    extra: { priceAdjustmentsId },
  })
}

interface PaidOrder extends Omit<PaymentResult, 'status'> {
  orderId?: Id
}

const resultActionsOf = (detailPage: string) => (orderId: Id, secondaryAction = '/pages/home/home') =>
  ({ primaryAction: `${detailPage}?orderId=${encodeURIComponent(orderId)}`, secondaryAction })
export const serviceOrderResultActions = resultActionsOf('/pagesOrder/orderDetail')
export const cardOrderResultActions = resultActionsOf('/pagesOrder/cardOrder/orderDetail')

/** The result page of a paid order: from a settled payment as it is, or from the order's own fields. */
const resultUrlOf = (actionsOf: typeof serviceOrderResultActions) =>
  ({ orderId, outTradeNo = orderId ?? '', amount, payChannel = 'BALANCE', paidAt, secondaryAction }: PaidOrder) =>
    buildPaymentResultUrl({
      status: 'success', scene: 'order', amount, outTradeNo, payChannel, paidAt, ...actionsOf(outTradeNo, secondaryAction),
    })
export const buildServiceOrderResultUrl = resultUrlOf(serviceOrderResultActions)
export const buildCardOrderResultUrl = resultUrlOf(cardOrderResultActions)

/** "Y" when the service's discount for UnionPay is switched on. */
export async function getUnionPayDiscountFlag(serviceId?: Id) {
  if (!serviceId) return 'N'
  const service = await queryServiceInfoById(String(serviceId), { showErrorToast: false }).catch(() => undefined)
  return service?.unionPayDiscountEnabled?.toUpperCase() === 'Y' ? 'Y' : 'N'
}
