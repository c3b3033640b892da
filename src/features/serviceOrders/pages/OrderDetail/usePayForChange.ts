import type { ApiResult } from '@/api/request'
import { settlingTime } from '@/api/userChanges'
import { useIsOnTop } from '@/composables/useIsOnTop'
import type { ChangePayment } from '@/features/serviceOrders/api/serviceOrder'
import {
  adjustmentName, toAdjustmentPayment, type Adjustment, type useAdjustmentPayment,
} from '@/features/serviceOrders/orderPayment'
import { pageDialogs, toast } from '@/platform/dialogs'
import { refreshTopPage } from '@/platform/pages'
import { wait } from '@/platform/timers'
import { usePriceChange } from '@/services/payment/usePriceChange'
import type { PaymentPopupRef } from '@/services/payment/types'
import { toMoney } from '@/utils/money'

interface PricedChange {
  orderId: string
  adjustment: Adjustment
  /** The expected fee in yuan. The server may change it before the payment. */
  fee?: number
  title: string
  text: (fee: string) => string
  webviewTitle: string
  confirm: () => Promise<ApiResult<ChangePayment | undefined>>
}

/** The server makes the change only after the payment. */
export function usePayForChange(payment: ReturnType<typeof useAdjustmentPayment>) {
  const { modal } = pageDialogs()
  const { confirmPriceChange } = usePriceChange()
  const isOnTop = useIsOnTop()

  return async (popup: PaymentPopupRef, { orderId, adjustment, fee = 0, title, text, webviewTitle, confirm }: PricedChange) => {
    if (!isOnTop() || !await payment.settleEarlierPayments(adjustmentName(orderId, adjustment)) || !isOnTop()) return
    const agreed = await modal({ title, text: text(`¥${toMoney(fee)}`), confirmText: '确认支付', cancelText: '取消' })
    if (!agreed.confirm) return
    const { data, msg } = await confirm()
    const { priceAdjustmentsId, adjustmentAmount = fee } = data ?? {}
    if (!priceAdjustmentsId) {
      // The server's message may say "success" although no payment exists, so the app doesn't show such a message.
      toast(msg && !/成功|success/i.test(msg) ? msg : '创建支付订单失败')
      return
    }
    // The fee depends on the time that is left before the visit, so it may be higher by now.
    if (!isOnTop() || !await confirmPriceChange(adjustmentAmount, fee)) return
    const due = toAdjustmentPayment(priceAdjustmentsId, orderId, adjustment, adjustmentAmount)
    const { status } = await payment.pay(popup, { ...due, webviewTitle })
    // The server changes the order a moment after the payment.
    if (status === 'success') void wait(settlingTime).then(refreshTopPage)
  }
}
