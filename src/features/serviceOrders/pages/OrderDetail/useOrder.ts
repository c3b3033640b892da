/*
 * Loads an order for a page and keeps its payment countdown in step with the latest record. When
 * the time runs out, the order is loaded again, which may expire it.
 */
import { ApiError } from '@/api/failures'
import { useListedRecord } from '@/composables/openRecord'
import { useCountdown } from '@/composables/useCountdown'
import { useLeave } from '@/composables/useLeave'
import { useRecord } from '@/composables/useRecord'
import type { TimedOrders } from '@/features/serviceOrders/timedOrders'
import { toast } from '@/platform/dialogs'
import { usePage } from '@/platform/pages'

export function useOrder<Order extends { payTimeOutCountDown?: number }>(orders: TimedOrders<Order>, orderId: string) {
  const page = usePage()
  const leave = useLeave()
  // A hidden page doesn't reload when its countdown ends.
  const { left, start, stop } = useCountdown(() => page.shown && load())

  const { data: order, status, failure, load } = useRecord(async () => {
    const { order: latest, isExpired } = await orders.reloadOrExpire(orderId)
    // The old countdown must end before the checks below, or it would run on for a missing or
    // already paid order.
    stop()
    if (!latest) throw new ApiError({ msg: '订单不存在' })
    if (orders.isPayable(latest)) start(Number(latest.payTimeOutCountDown))
    if (isExpired) {
      toast({ text: '订单超时,已取消', icon: 'success' })
      // Leaving isn't awaited, so the page still receives the expired order.
      void leave(800)
    }
    return latest
  }, { preview: useListedRecord<Order>(), loadOnce: true })

  return { order, status, failure, load, left }
}
