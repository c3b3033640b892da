import type { Ref } from 'vue'
import { useIsOnTop } from '@/composables/useIsOnTop'
import { toast } from '@/platform/dialogs'
import { onPageShow, push } from '@/platform/pages'
import { wait } from '@/platform/timers'
import { askUnpaidOrder, isUnpaid } from '@/services/orders/serviceOrders'
import { listServiceMethods, serviceOrderPayment } from '@/services/payment/orderPayment'
import type { PaymentPopup } from '@/services/payment/unifiedPayment'

/** Pays what the assistant has ordered, and settles a payment that was left open. */
export function useOrderPayment(popup: Readonly<Ref<PaymentPopup | null>>) {
  const isOnTop = useIsOnTop()
  onPageShow(() => void serviceOrderPayment.recover())

  return async function payOrder(orderId: string, amount: number) {
    if (!amount) {
      toast({ text: '免费预约成功', icon: 'success' })
      await wait(500)
      return push('/pagesOrder/pay/result', { orderId })
    }
    const order = await askUnpaidOrder(orderId)
    if (!order || !isOnTop()) return
    // The card stays in the conversation when its order has long been paid.
    if (!isUnpaid(order)) return push('/pagesOrder/orderDetail', { orderId })
    const paymentMethods = await listServiceMethods(order.serviceId)
    if (!isOnTop()) return
    await serviceOrderPayment.pay(popup, {
      orderId, amount: order.realMoney ?? amount, timeLeft: order.payTimeOutCountDown, paymentMethods,
    })
  }
}
