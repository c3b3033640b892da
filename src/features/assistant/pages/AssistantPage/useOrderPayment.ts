/*
 * Pays a service order from the assistant. The returned function looks the order up again by its
 * id, and this fresh order decides what happens: the card's amount is only compared with it. An
 * order that can still be paid goes to the payment popup with the methods of its service. One that
 * can't leads to a page about it instead. The page may be left during a wait, hence the checks of
 * isOnTop.
 */
import type { Ref } from 'vue'
import { visitStates } from '@/api/serviceOrder'
import { useIsOnTop } from '@/composables/useIsOnTop'
import { listServiceMethods, toServicePayment, useServicePayment } from '@/features/serviceOrders/orderPayment'
import { askUnpaidOrder, isPayable, isUnpaid } from '@/features/serviceOrders/serviceOrders'
import { toast } from '@/platform/dialogs'
import { push } from '@/platform/pages'
import { wait } from '@/platform/timers'
import { usePriceChange } from '@/services/payment/usePriceChange'
import type { PaymentPopup } from '@/services/payment/types'

export function useOrderPayment(popup: Readonly<Ref<PaymentPopup | null>>) {
  const isOnTop = useIsOnTop()
  const { confirmPriceChange } = usePriceChange()
  const payment = useServicePayment()

  /** If the card shows a different amount, the user must agree first. */
  return async function payOrder(orderId: string, shownAmount: number) {
    const { order, isExpired } = await askUnpaidOrder(orderId)
    if (!order) return toast('订单不存在')
    if (isExpired || !isOnTop()) return
    const due = toServicePayment(order)
    const amount = Number(due.amount)
    if (!isPayable(order)) {
      // The order has been paid or cancelled, or it is too late to pay. The page of the order shows which.
      const isCancelled = order.appointmentStatus === visitStates.cancelled
      // Only an order with amount 0 that is neither unpaid nor cancelled counts as a free booking
      // and goes on to the success message; the others go to their own page.
      if (amount !== 0 || isUnpaid(order) || isCancelled) return push('/pagesOrder/orderDetail', { orderId })
      toast({ text: '免费预约成功', icon: 'success' })
      await wait(500)
      return isOnTop() ? push('/pagesOrder/pay/result', { orderId }) : undefined
    }
    // A card without a price passes 0, so nothing is asked then. With 128 shown and 150 due, the
    // user must accept 150 first.
    if (shownAmount > 0 && !await confirmPriceChange(amount, shownAmount)) return
    const paymentMethods = await listServiceMethods(order.serviceId)
    await payment.pay(popup, { ...due, paymentMethods })
  }
}
