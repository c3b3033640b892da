/*
 * Gives the calling page a computed description of its open payments, gathered from the payments
 * registered for that page.
 */
import { computed } from 'vue'
import { usePage } from '@/platform/pages'
import { pagePayments } from './definePayment'
import { describeOpenPayment } from './earlierTries'

export function usePaymentHint() {
  const { id } = usePage()
  return computed(() => describeOpenPayment([...pagePayments].flatMap(({ page, payments }) => page === id ? payments() : [])))
}
