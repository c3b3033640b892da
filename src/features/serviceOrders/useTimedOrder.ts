import { getCurrentScope, watch } from 'vue'
import { openRecord } from '@/composables/openRecord'
import { runOnce } from '@/composables/runOnce'
import { useCountdown } from '@/composables/useCountdown'
import { useIsOnTop } from '@/composables/useIsOnTop'
import { showLoading, toast } from '@/platform/dialogs'
import { usePage, type Page } from '@/platform/pages'
import type { TimedOrders } from './timedOrders'

interface Order { id: string, payTimeOutCountDown?: number }

/** Pages that are opening the cashier for an order. A second order would open in its place, and look the same. */
const paying = new WeakSet<Page>()

/** For the card of an order in a list: the time left to pay, and ways to open or pay the order as it stands now. */
export function useTimedOrder<Row extends Order>(orders: TimedOrders<Row>, order: () => Row, { detail, reload, pay }: {
  /** The order's own page. */
  detail: string
  reload: () => void
  /** Settles when the user has left the cashier. */
  pay: (order: Row) => unknown
}) {
  // This only shows the time. The service says whether it is over, when the order is opened or paid.
  const { left, start, stop } = useCountdown()
  watch(order, row => orders.isUnpaid(row) ? start(Number(row.payTimeOutCountDown) || 0) : stop(), { immediate: true })

  const page = usePage()
  const isPageOnTop = useIsOnTop()
  const card = getCurrentScope()!
  /** The user may have gone on to other orders meanwhile: then this one doesn't open any more. */
  const isOnTop = () => card.active && isPageOnTop()
  return {
    left,
    open: runOnce(async () => {
      const row = order()
      const hideLoading = orders.isUnpaid(row) ? showLoading('加载中', { mask: false }) : () => {}
      const { order: latest, isExpired } = orders.isUnpaid(row)
        ? await orders.askUnpaid(row.id).finally(hideLoading) : { order: row, isExpired: false }
      if (!latest || isExpired) return reload()
      if (isOnTop()) await openRecord(detail, { orderId: row.id }, latest)
    }),
    pay: runOnce(async () => {
      if (paying.has(page)) return toast('正在打开另一笔订单的支付，请稍候')
      paying.add(page)
      try {
        const { order: latest } = await orders.askUnpaid(order().id)
        if (!latest || !orders.isPayable(latest)) reload()
        else if (isOnTop()) await pay(latest)
      } finally {
        paying.delete(page)
      }
    }),
  }
}
