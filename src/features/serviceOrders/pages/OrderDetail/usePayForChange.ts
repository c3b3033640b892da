import type { ApiResult } from '@/api/request'
import { useIsOnTop } from '@/composables/useIsOnTop'
import type { ChangePayment } from '@/features/serviceOrders/api/serviceOrder'
import { priceAdjustmentPayment } from '@/features/serviceOrders/orderPayment'
import { modal, toast } from '@/platform/dialogs'
import type { PaymentPopupRef } from '@/services/payment/types'
import { toMoney } from '@/utils/money'

interface PricedChange {
  orderId: string
  /** Yuan, as first named by the service. */
  fee?: number
  title: string
  text: (fee: string) => string
  webviewTitle: string
  /** Has the service make the payment. */
  confirm: () => Promise<ApiResult<ChangePayment | undefined>>
}

/**
 * The service makes a change that costs something once it is paid for. Answers whether it is; the page stays. Who has left
 * it meanwhile isn't asked to pay.
 */
export function usePayForChange() {
  const isOnTop = useIsOnTop()

  return async (popup: PaymentPopupRef, { orderId, fee = 0, title, text, webviewTitle, confirm }: PricedChange) => {
    if (!isOnTop()) return false
    const agreed = await modal({ title, text: text(`¥${toMoney(fee)}`), confirmText: '确认支付', cancelText: '取消' })
    if (!agreed.confirm) return false
    const { data, msg } = await confirm()
    const { priceAdjustmentsId, adjustmentAmount = fee } = data ?? {}
    // That the call went well is no reason.
    if (!priceAdjustmentsId) toast(msg && !/成功|success/i.test(msg) ? msg : '创建支付订单失败')
    if (!priceAdjustmentsId || !isOnTop()) return false
    const { status } = await priceAdjustmentPayment.pay(popup, {
      orderId: priceAdjustmentsId, amount: adjustmentAmount, webviewTitle, extra: { targetOrder: orderId, showsChange: true }, stays: true,
    })
    return status === 'success'
  }
}
