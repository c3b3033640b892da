import { settlingTime, type ApiResult } from '@/api/request'
import { useIsOnTop } from '@/composables/useIsOnTop'
import type { ChangePayment } from '@/features/serviceOrders/api/serviceOrder'
import {
  adjustmentName, toAdjustmentPayment, type Adjustment, type useAdjustmentPayment,
} from '@/features/serviceOrders/orderPayment'
import { modal, toast } from '@/platform/dialogs'
import { reportOutdated } from '@/platform/pages'
import { wait } from '@/platform/timers'
import { agreesToPrice } from '@/services/payment/agreesToPrice'
import type { PaymentPopupRef } from '@/services/payment/types'
import { toMoney } from '@/utils/money'

interface PricedChange {
  orderId: string
  adjustment: Adjustment
  /** In yuan, as the service has first named it. */
  fee?: number
  title: string
  text: (fee: string) => string
  webviewTitle: string
  /** Has the service create the payment. */
  confirm: () => Promise<ApiResult<ChangePayment | undefined>>
}

/**
 * Takes the fee of a change: the service makes the change once the fee is paid. Users who have left the page, or have paid for this
 * change before, aren't asked to pay.
 */
export function usePayForChange(payment: ReturnType<typeof useAdjustmentPayment>) {
  const isOnTop = useIsOnTop()

  return async (popup: PaymentPopupRef, { orderId, adjustment, fee = 0, title, text, webviewTitle, confirm }: PricedChange) => {
    if (!isOnTop() || !await payment.mayOrder(adjustmentName(orderId, adjustment)) || !isOnTop()) return
    const agreed = await modal({ title, text: text(`¥${toMoney(fee)}`), confirmText: '确认支付', cancelText: '取消' })
    if (!agreed.confirm) return
    const { data, msg } = await confirm()
    const { priceAdjustmentsId, adjustmentAmount = fee } = data ?? {}
    // The service may say "success" though it has created no payment.
    if (!priceAdjustmentsId) toast(msg && !/成功|success/i.test(msg) ? msg : '创建支付订单失败')
    // The fee may have risen as the visit came nearer.
    if (!priceAdjustmentsId || !isOnTop() || !await agreesToPrice(adjustmentAmount, fee) || !isOnTop()) return
    const due = toAdjustmentPayment(priceAdjustmentsId, orderId, adjustment, adjustmentAmount)
    const { status } = await payment.pay(popup, { ...due, webviewTitle })
    // The order may show the change a moment later than its payment.
    if (status === 'success') void wait(settlingTime).then(reportOutdated)
  }
}
