import { runOnce } from '@/composables/runOnce'
import { useIsOnTop } from '@/composables/useIsOnTop'
import type { TimedOrders } from '@/features/serviceOrders/timedOrders'
import { onPageShow, usePage } from '@/platform/pages'
import type { useOrder } from './useOrder'

/** Takes the money for the page's order as it stands now, and shows the order anew after every payment. */
export function usePayOrder<Order extends { payTimeOutCountDown?: number }>(
  orders: TimedOrders<Order>, { order, status, load }: ReturnType<typeof useOrder<Order>>,
  { take, recover }: {
    take: (order: Order) => Promise<unknown>
    /** Settles the payments that were left open. */
    recover: () => Promise<{ handled: boolean }[]>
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

  onPageShow(async () => {
    // Whoever takes the money also asks how it ended.
    if (pay.busy) return
    void load()
    const payments = await recover()
    if (payments.some(({ handled }) => handled) && page.shown && !pay.busy) void load()
  })
  return pay
}
