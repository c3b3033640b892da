/** The server creates the order when the payment starts. */
import { ApiError } from '@/api/failures'
import { payChannels } from '@/api/payWay'
import { payStates } from '@/api/states'
import dayjs from '@/platform/dayjs'
import { formatAddress, usePage } from '@/platform/pages'
import { orderKinds } from '@/services/links/ordersTab'
import { closed, failed, firstText, open, paid } from '@/services/payment/answers'
import { definePayment, type PaymentPageOptions } from '@/services/payment/definePayment'
import { buildPaymentResultUrl } from '@/services/payment/results'
import { fetchWalletBalance } from '@/services/payment/unifiedPay'
import {
  cancelPendingChargeOrder, getChargeOrder, listMyChargeOrders, payChargeOrder, type Charge, type ChargePayWay,
} from './api/chargeOrder'

const myCharges = `/pages/car/order?moduleCode=${orderKinds.charges}`

/**
 * Translates the state of the order into an answer for the payment service. `undefined` means that
 * there is no such order, which differs from an order that is still open.
 */
export async function queryCharge({ number }: { number: string }) {
  const order = await getChargeOrder(number, { quiet: true })
  if (!order) return undefined
  const { payStatus, payTime } = order
  // An order without a state counts as open, so it isn't reported as failed too early.
  if (!payStatus || payStatus === payStates.unpaid) return open
  if (payStatus === payStates.paid) return paid(payTime)
  // The user mustn't pay a refunded order a second time.
  const isRefunded = [payStates.refunded, payStates.refunding, payStates.refundFailed].includes(payStatus)
  // Every state that isn't unpaid, paid or about a refund ends here as cancelled.
  return isRefunded ? closed('订单支付后有退款，请在订单中查看') : failed('订单已取消')
}

const usePayment = definePayment('charge', {
  queryOrder: queryCharge,
  // Finds orders that may belong to a payment by comparing the service point, the amount and the
  // remark with `extra`. Without `extra.orderMoney` nothing matches. Only the first 20 orders are
  // searched.
  async listOrders({ extra = {} }) {
    const { rows } = await listMyChargeOrders({ pageNum: 1, pageSize: 20, payStatus: '' }, { quiet: true })
    // The user may have paid the same amount at another service point.
    const isSamePoint = (name?: string) => !name || !extra.servicePointName || name === extra.servicePointName
    // The amount may be a text, so "30.00" matches 30. A missing remark equals an empty one.
    return rows.filter(({ servicePointName }) => isSamePoint(servicePointName))
      .filter(({ orderMoney, remark }) => Number(orderMoney) === extra.orderMoney && (remark ?? '') === extra.remark)
      .map(({ orderCode, payStatus, createTime, couponMoney }) =>
        ({ number: orderCode, isPaid: payStatus === payStates.paid, createTime, hasCoupon: Number(couponMoney) > 0 }))
  },
  onCancelOrder: ({ number }) => cancelPendingChargeOrder(number),
  // If the payment has no time of its own, the result page shows the time of the device.
  successPage: payment => buildPaymentResultUrl({
    ...payment, status: 'success', paidAt: payment.paidAt || dayjs().format('YYYY-MM-DD HH:mm:ss'),
  }),
})

export function useChargePayment(pageOptions?: PaymentPageOptions) {
  const payment = usePayment(pageOptions)
  const formAddress = formatAddress(usePage())

  /** `amount` is the price after the coupon. */
  return payment.resumable((popup, charge: Charge, amount: number, servicePointName = '') => {
    // Each call asks the server to start a payment. The order's number is known only from the
    // answer, where it may be in one of three fields.
    async function pay(way: ChargePayWay) {
      const answer = await payChargeOrder({ ...charge, ...way })
      const { orderCode, outTradeNo, orderNo } = answer.data ?? {}
      return { ...answer, number: firstText(orderCode, outTradeNo, orderNo) }
    }
    // Serves both a payment from the balance and a charge that costs nothing, since the server
    // decides which of the two applies.
    async function payAtOnce() {
      const answer = await pay({ payChannel: payChannels.balance })
      // A successful request isn't enough here: only these two routes mean that nothing is left to
      // pay. The case of the letters doesn't matter, and a missing route is an error.
      if (!['BALANCE', 'ZERO'].includes(answer.data?.payRoute?.toUpperCase() ?? '')) throw new ApiError({ msg: '支付结果异常，请重试' })
      return answer
    }
    const { servicePointId, orderMoney, remark, userCouponId } = charge
    // `extra` must keep the fields that `listOrders` compares. For a charge of 30 with a coupon of
    // 5, `amount` is 25 but `orderMoney` stays 30, and the search uses the 30.
    return payment.pay(popup, {
      subject: servicePointId,
      scene: 'servicePoint',
      amount,
      fetchBalance: fetchWalletBalance,
      payNothing: payAtOnce,
      payBalance: payAtOnce,
      hasCoupon: Boolean(userCouponId),
      createOrder: ({ payChannelCode, code }) => pay({ payChannel: payChannels.online, payChannelCode, code }),
      webviewTitle: '现场支付',
      primaryAction: myCharges,
      retryAction: formAddress,
      extra: { amount, servicePointName, orderMoney, remark },
    })
  })
}
