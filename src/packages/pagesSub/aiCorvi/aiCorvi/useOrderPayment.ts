import type { Ref } from 'vue'
import { toast } from '@/platform/dialogs'
import { onPageShow, push } from '@/platform/pages'
import { wait } from '@/platform/timers'
import { askUnpaidOrder, isUnpaid } from '@/services/orders/serviceOrders'
import {
  buildServiceOrderResultUrl, getUnionPayDiscountFlag, payServiceOrder, queryServiceOrderPayState,
} from '@/services/payment/orderPayment'
import { recoverPendingPayment } from '@/services/payment/paymentFlow'
import type { PaymentPopup } from '@/services/payment/unifiedPayment'

const pendingKey = 'payment-flow:ai-service-order'

/** Pays what the assistant has ordered, and settles a payment that was left open. */
export function useOrderPayment(popup: Readonly<Ref<PaymentPopup | null>>) {
  onPageShow(() => void recoverPendingPayment({
    pendingKey, queryOrder: queryServiceOrderPayState, successRedirect: buildServiceOrderResultUrl,
  }))

  return async function payOrder(orderId: string, amount: number) {
    if (!amount) {
      toast({ text: '免费预约成功', icon: 'success' })
      await wait(500)
      return push(buildServiceOrderResultUrl({ orderId, amount: 0, payChannel: 'BALANCE' }))
    }
    const order = await askUnpaidOrder(orderId)
    if (!order) return
    // The card stays in the conversation when its order has long been paid.
    if (!isUnpaid(order)) return push('/pagesOrder/orderDetail', { orderId })
    await payServiceOrder(popup, {
      orderId, pendingKey, amount: order.realMoney ?? amount, timeLeft: order.payTimeOutCountDown,
      unionPayDiscountEnabled: await getUnionPayDiscountFlag(order.serviceId),
    })
  }
}
