import { watch } from 'vue'
import { openRecord } from '@/composables/openRecord'
import { runOnce } from '@/composables/runOnce'
import { useCountdown } from '@/composables/useCountdown'
import { useIsOnTop } from '@/composables/useIsOnTop'
import type { TimedOrders } from './timedOrders'

interface Order { id: string, payTimeOutCountDown?: number }

/** The card of an order that can only be paid for a while: its time, and the ways on, where the service still knows the order. */
export function useTimedOrder<Row extends Order>(orders: TimedOrders<Row>, order: () => Row, { detail, reload, pay }: {
  /** The order's own page. */
  detail: string
  reload: () => void
  pay: (order: Row) => void
}) {
  // Only shows the time: whether it is over, the service says when the order is opened or paid.
  const { left, start, stop } = useCountdown()
  watch(order, row => orders.isUnpaid(row) ? start(Number(row.payTimeOutCountDown) || 0) : stop(), { immediate: true })

  const isOnTop = useIsOnTop()
  return {
    left,
    open: runOnce(async () => {
      const row = order()
      const { order: latest, isExpired } = orders.isUnpaid(row) ? await orders.askUnpaid(row.id) : { order: row, isExpired: false }
      if (!latest || isExpired) return reload()
      if (isOnTop()) await openRecord(detail, { orderId: row.id }, latest)
    }),
    pay: runOnce(async () => {
      const { order: latest } = await orders.askUnpaid(order().id)
      if (latest && orders.isPayable(latest)) pay(latest)
      else reload()
    }),
  }
}
