import { toast } from '@/platform/dialogs'
import { recoverPendingPayment, type OnlinePaymentOptions } from '@/services/payment/paymentFlow'
import { findOpenPayment } from '@/services/payment/paymentFlow/pending'
import type { PaymentOutcome } from './types'

/**
 * Nobody pays twice for the same thing: a payment of it that was begun is asked for first, for as long as it takes.
 * Answers its outcome unless the way is free, since it isn't paid.
 */
export async function settleEarlier(online?: OnlinePaymentOptions): Promise<PaymentOutcome | undefined> {
  const { pendingKey = '', orderId } = online ?? {}
  const earlier = online && findOpenPayment(pendingKey, orderId)
  if (!earlier) return undefined
  const { status } = await recoverPendingPayment(online, true)
  if (status && status !== 'success') return undefined
  if (!status) toast('支付结果确认中，请稍后查看')
  const { outTradeNo, payChannel: channelCode } = earlier
  return { status: status ?? 'pending', payChannel: channelCode === 'BALANCE' ? 2 : 1, channelCode, outTradeNo }
}
