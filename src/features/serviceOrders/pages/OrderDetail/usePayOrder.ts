/*
 * Runs one payment of the order on a detail page: it loads the order afresh, checks it, hands it
 * to payOrder and reloads it afterwards.
 */
import { runOnce } from '@/composables/runOnce'
import { useIsUncovered } from '@/composables/useIsUncovered'
import type { TimedOrders } from '@/features/serviceOrders/timedOrders'
import { onOutdated, usePage } from '@/platform/pages'
import { showBalanceToast } from '@/services/payment/definePayment'
import type { PaymentOutcome } from '@/services/payment/types'
import type { useOrder } from './useOrder'

export function usePayOrder<Order extends { payTimeOutCountDown?: number }>(
  orders: TimedOrders<Order>, { order, status, load }: ReturnType<typeof useOrder<Order>>,
  payOrder: (order: Order) => Promise<PaymentOutcome | undefined>,
) {
  const page = usePage()
  const isUncovered = useIsUncovered()
  const pay = runOnce(async () => {
    await load()
    // These checks follow the load because the order may have changed, or the user may have left,
    // while it ran.
    if (status.value !== 'ready' || !orders.isPayable(order.value!) || !isUncovered()) return
    showBalanceToast(await payOrder(order.value!))
    if (page.shown) void load()
  })

  // A running payment loads the order itself.
  onOutdated(() => void (pay.busy || load()))
  return pay
}
