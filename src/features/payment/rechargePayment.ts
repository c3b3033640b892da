/** Fills the wallet. The order comes into being with its payment. */
import { definePayment } from '@/services/payment/definePayment'
import type { PaymentPopupRef } from '@/services/payment/types'
import { cancelPendingRecharge, createRechargeOrder, queryRechargeOrder } from './api/wallet'

const payment = definePayment('recharge', {
  queryOrder: ({ outTradeNo }) => queryRechargeOrder(outTradeNo),
  onCancelOrder: ({ outTradeNo }) => cancelPendingRecharge(outTradeNo),
})

export const recoverRecharge = payment.recover

interface Recharge {
  /** Yuan. */
  amount: number
  /** The package that gives something on top. */
  configId: string | null
  giftAmount: number
  channelCode: string
}

export const payRecharge = (popup: PaymentPopupRef, { amount, configId, giftAmount, channelCode }: Recharge) => payment.pay(popup, {
  scene: 'recharge',
  amount,
  onlineChannelCode: channelCode,
  webviewTitle: '充值支付',
  createOrder: ({ payChannelCode, code }) => createRechargeOrder({ rechargeAmount: amount, payChannelCode, configId, code }),
  primaryAction: '/pagesSub/mime/wallet/wallet',
  retryAction: '/pagesSub/mime/wallet/recharge',
  extra: { giftAmount },
})
