import { getCurrentScope, watch } from 'vue'
import { openRecord } from '@/composables/openRecord'
import { runOnce } from '@/composables/runOnce'
import { useCountdown } from '@/composables/useCountdown'
import { useIsOnTop } from '@/composables/useIsOnTop'
import { pageDialogs, toast } from '@/platform/dialogs'
import { usePage, type Page } from '@/platform/pages'
import type { TimedOrders } from './timedOrders'

interface Order { id: string, payTimeOutCountDown?: number }

/** A tap on another order must not open a second payment. */
const paying = new WeakSet<Page>()

export function useTimedOrder<Row extends Order>(orders: TimedOrders<Row>, order: () => Row, { detail, reload, pay }: {
  detail: string
  reload: () => void
  /** The promise resolves when the user has left the payment page. */
  pay: (order: Row) => unknown
}) {
  // Nothing happens when this countdown ends. The server checks the time when the user opens or pays the order.
  const { left, start, stop } = useCountdown()
  watch(order, row => orders.isUnpaid(row) ? start(Number(row.payTimeOutCountDown) || 0) : stop(), { immediate: true })

  const page = usePage()
  const { showLoading } = pageDialogs()
  const isPageOnTop = useIsOnTop()
  const itemScope = getCurrentScope()!
  const isOnTop = () => itemScope.active && isPageOnTop()
  return {
    left,
    open: runOnce(async () => {
      const row = order()
      const hideLoading = orders.isUnpaid(row) ? showLoading('加载中', { mask: false }) : () => {}
      const { order: latest, isExpired } = orders.isUnpaid(row)
        ? await orders.reloadOrExpire(row.id).finally(hideLoading) : { order: row, isExpired: false }
      if (!latest || isExpired) return reload()
      if (isOnTop()) await openRecord(detail, { orderId: row.id }, latest)
    }),
    pay: runOnce(async () => {
      if (paying.has(page)) return toast('正在打开另一笔订单的支付，请稍候')
      paying.add(page)
      try {
        const { order: latest } = await orders.reloadOrExpire(order().id)
        if (!latest || !orders.isPayable(latest)) reload()
        else if (isOnTop()) await pay(latest)
      } finally {
        paying.delete(page)
      }
    }),
  }
}
