import { onScopeDispose, type ShallowRef } from 'vue'
import { usePage } from '@/platform/pages'
import { followPayment, type News } from '@/services/payment/paymentFlow/asking'
import { findOpenPayment, keepPendingPayment, notePayment } from '@/services/payment/paymentFlow/pending'
import type { AllinpayCashierInit, CashierPendingRecord } from '@/services/payment/unifiedPayment/cashier'

/** The payment that was begun here, or on an earlier visit, and whose end isn't known. The store keeps it. */
export function useOpenPayment(
  terms: Readonly<ShallowRef<AllinpayCashierInit | undefined>>, hear: (news: News, payment: CashierPendingRecord) => void,
) {
  const page = usePage()
  let followed: CashierPendingRecord | null = null
  const stop = () => void (followed = null)
  onScopeDispose(stop)

  function find() {
    const { pendingStorageKey, outTradeNo } = terms.value!
    return findOpenPayment(pendingStorageKey, outTradeNo) as CashierPendingRecord | null
  }

  /** Behind another app or page nobody is told anything: the cashier asks again when it shows. Answers whether there is one. */
  function follow() {
    const payment = followed = terms.value ? find() : null
    if (!payment) return false
    void followPayment(
      () => terms.value!.queryPaymentResult(payment), news => hear(news, payment), () => followed === payment && page.shown,
    )
    return true
  }

  /** Keeps a payment before its app opens. The answer notes later when that was, or that it wasn't. */
  function keep(params: object, details: Pick<CashierPendingRecord, 'outTradeNo' | 'payChannel'>) {
    const { pendingStorageKey, context, entryChannel, outTradeNo: orderId } = terms.value!
    const record = keepPendingPayment(pendingStorageKey, { ...params, ...context, ...details, entryChannel, orderId, openedAt: Date.now() })
    return (openedAt?: number) => notePayment(pendingStorageKey, record, { openedAt })
  }

  return { find, follow, stop, keep }
}
