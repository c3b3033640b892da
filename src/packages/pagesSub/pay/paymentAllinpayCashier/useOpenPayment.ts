import { onScopeDispose, type ShallowRef } from 'vue'
import { usePage } from '@/platform/pages'
import { wait } from '@/platform/timers'
import { paymentStatus } from '@/services/payment/paymentFlow'
import { keepPendingPayment, takePendingPayment } from '@/services/payment/paymentFlow/pending'
import type { AllinpayCashierInit, CashierPendingRecord } from '@/services/payment/unifiedPayment/cashier'

/**
 * The payment that lies with a provider. It may finish outside the app, so it is kept in the store too, and stays there
 * when the cashier is left before its end is known.
 */
export function useOpenPayment(
  terms: Readonly<ShallowRef<AllinpayCashierInit | undefined>>,
  paid: (answer: object, payment: CashierPendingRecord) => void,
) {
  const page = usePage()
  let payment: CashierPendingRecord | undefined
  let left = false
  onScopeDispose(() => (left = true))
  /** Behind another app or page nobody is told anything: the cashier asks again when it shows. */
  const isWatched = () => page.shown && !left

  function keep(params: object, details: Pick<CashierPendingRecord, 'outTradeNo' | 'payChannel' | 'paymentMethod'>) {
    const { pendingStorageKey, context, entryChannel } = terms.value!
    payment = keepPendingPayment(pendingStorageKey, { ...params, ...context, ...details, entryChannel })
    return payment
  }

  function forget(which = payment) {
    if (which) takePendingPayment(terms.value!.pendingStorageKey, which)
    if (which === payment) payment = undefined
  }

  /** "unknown": nobody answered, or nobody was there to hear it. */
  async function ask() {
    const asked = payment!
    try {
      const answer = await terms.value!.queryPaymentResult(asked) ?? {}
      if (!isWatched()) return 'unknown'
      const state = ({ success: 'paid', fail: 'failed', pending: 'open' } as const)[paymentStatus(answer)]
      if (state !== 'open') forget(asked)
      if (state === 'paid') paid(answer, asked)
      return state
    } catch {
      return 'unknown'
    }
  }

  /** Asks every second for half a minute; after that the payment just stays open. */
  async function follow() {
    for (let times = 0; times < 30 && payment && isWatched(); times++) {
      const state = await ask()
      if (state === 'paid' || state === 'failed') return state
      if (isWatched()) await wait(state === 'unknown' ? 3000 : 1000)
    }
  }

  return { current: () => payment, resume: (earlier: CashierPendingRecord) => (payment = earlier), keep, forget, ask, follow }
}
