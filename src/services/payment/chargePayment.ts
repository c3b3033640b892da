/** Pays at the service points of the community. Their orders come into being with the payment. */
import dayjs from 'dayjs'
import { cancelPendingChargeOrder, getChargeOrder, payChargeOrder, type Charge, type ChargePayWay } from '@/api/chargeOrder'
import { definePayment } from './definePayment'
import { buildPaymentResultUrl, toCardOrderPayState } from './paymentFlow'
import { fetchWalletBalance, type PaymentPopupRef } from './unifiedPayment'

const myCharges = '/pages/car/order?moduleCode=6'

const payment = definePayment('charge', {
  // A missing order is passed on as it is, so that it isn't mistaken for one with a state.
  async queryOrder({ outTradeNo }) {
    const order = await getChargeOrder(outTradeNo, { quiet: true })
    return order && { ...toCardOrderPayState(order, outTradeNo), payTime: order.payTime }
  },
  onCancelOrder: ({ outTradeNo }) => cancelPendingChargeOrder(outTradeNo),
  // If the payment has no time of its own, the result page shows the device's current time.
  successRedirect: payment => buildPaymentResultUrl({ ...payment, paidAt: payment.paidAt || dayjs().format('YYYY-MM-DD HH:mm:ss') }),
})

export const recoverChargePayment = payment.recover

/** `amount` is what remains after the coupon. */
export function payCharge(popup: PaymentPopupRef, charge: Charge, amount: number, servicePointName = '') {
  // All three ways to pay go through this call, and the fields of `way` win over those of the
  // charge.
  const pay = (way: ChargePayWay) => payChargeOrder({ ...charge, ...way })
  const { servicePointId, couponUseScope } = charge
  const ownAddress = `/pagesCharge/servicePoint/pay?servicePointId=${encodeURIComponent(servicePointId)}`
    + (couponUseScope && `&couponUseScope=${encodeURIComponent(couponUseScope)}`)
  return payment.pay(popup, {
    scene: 'servicePoint',
    amount,
    fetchBalance: fetchWalletBalance,
    // Even if the coupon covers everything, the service has to be called, since that creates the
    // order.
    async onZeroAmount() {
      const { data } = await pay({ payChannel: 2 })
      // A missing `payRoute` becomes the text "undefined", which isn't in the list, so an answer
      // without a route also ends here and no success is shown.
      if (!['BALANCE', 'ZERO'].includes(String(data?.payRoute))) throw { msg: '支付结果异常，请重试' }
      // Isn't awaited, so this handler finishes without waiting for the success display.
      void payment.showPaid({
        scene: 'order', amount, outTradeNo: data?.orderCode ?? '', payChannel: 'BALANCE', primaryAction: myCharges,
      })
    },
    // Passes on the channel that the popup hands over, while an online payment is fixed to channel
    // 1 and names its method in `payChannelCode`.
    payBalance: ({ payChannel }) => pay({ payChannel }),
    payOnline: {
      scene: 'order',
      webviewTitle: '现场收款',
      replaceCurrentPage: true,
      createOrder: ({ payChannelCode, code }) => pay({ payChannel: 1, payChannelCode, code }),
      resultActions: { primaryAction: myCharges, retryAction: ownAddress },
      extra: { amount, servicePointName },
    },
  })
}
