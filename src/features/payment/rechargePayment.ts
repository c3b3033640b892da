/** The server creates the order only when the payment begins. */
import { readProviderState } from '@/services/payment/answers'
import { definePayment, type PaymentPageOptions } from '@/services/payment/definePayment'
import { cancelPendingRecharge, createRechargeOrder, queryRechargeOrder } from './api/wallet'

/**
 * Takes an object with `number`, so it can serve as `queryOrder` below and also be called by
 * itself.
 */
export const queryRecharge = async ({ number }: { number: string }) => readProviderState(await queryRechargeOrder(number))

const usePayment = definePayment('recharge', {
  queryOrder: queryRecharge,
  onCancelOrder: ({ number }) => cancelPendingRecharge(number),
})

interface Recharge {
  /** In yuan. */
  amount: number
  /** The id of the chosen recharge package. */
  configId: string | null
  /**
   * Travels only in `extra`; the request that creates the order leaves it out.
   */
  giftAmount: number
  channelCode: string
}

export function useRecharge(pageOptions?: PaymentPageOptions) {
  const { pay, resumable } = usePayment(pageOptions)

  // The recharge is captured here, and nothing about it goes to the wallet API until `createOrder`
  // runs.
  return resumable((popup, { amount, configId, giftAmount, channelCode }: Recharge) => pay(popup, {
    scene: 'recharge',
    amount,
    onlineChannelCode: channelCode,
    webviewTitle: '充值支付',
    // `payChannelCode` and `code` come from the payment flow when it asks for the order. The
    // `channelCode` of the recharge is only passed on as `onlineChannelCode`.
    createOrder: ({ payChannelCode, code }) => createRechargeOrder({ rechargeAmount: amount, payChannelCode, configId, code }),
    primaryAction: '/pagesSub/mime/wallet/wallet',
    retryAction: '/pagesSub/mime/wallet/recharge',
    extra: { giftAmount },
  }))
}
