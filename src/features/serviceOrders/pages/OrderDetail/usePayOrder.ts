import { runOnce } from '@/composables/runOnce'
import { useIsOnTop } from '@/composables/useIsOnTop'
import type { TimedOrders } from '@/features/serviceOrders/timedOrders'
import { onOutdated, onPageShow, usePage } from '@/platform/pages'
import type { useOrder } from './useOrder'

/** Takes the money for the page's order as it stands now, and shows the order anew after every payment. */
export function usePayOrder<Order extends { payTimeOutCountDown?: number }>(
  orders: TimedOrders<Order>, { order, status, load }: ReturnType<typeof useOrder<Order>>,
  { take, recover }: {
    take: (order: Order) => Promise<unknown>
    /** Finds out about payments that were left open. */
    recover: () => unknown
  },
) {
  const page = usePage()
  const isOnTop = useIsOnTop()
  const pay = runOnce(async () => {
    await load()
    if (status.value !== 'ready' || !orders.isPayable(order.value!) || !isOnTop()) return
    await take(order.value!)
    if (page.shown) void load()
  })

  void load()
  // Whoever takes the money also asks how it ended.
  onOutdated(() => void (pay.busy || load()))
  onPageShow(() => void (pay.busy || recover()))
  return pay
}
