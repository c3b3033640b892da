import { failureText } from './answers'
import { askPayment, type News } from './asking'
import type { OnlinePaymentOptions } from './options'
import type { PendingPayment } from './pending'

/** Gives up an order that nobody has paid. Only the service can: one that it keeps may have been paid, and is asked for again. */
export async function giveUp(
  { onCancelOrder, queryOrder }: Pick<OnlinePaymentOptions, 'onCancelOrder' | 'queryOrder'>, payment: PendingPayment,
): Promise<News | { status: 'cancelled' }> {
  if (!onCancelOrder) return { status: 'pending' }
  try {
    const answer = await onCancelOrder({ ...payment })
    if (answer?.code === 200) return { status: 'cancelled' }
  } catch (error) {
    console.warn('取消待支付订单失败', failureText(error))
  }
  return askPayment(() => queryOrder({ ...payment }))
}
