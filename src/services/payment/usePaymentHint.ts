import { computed } from 'vue'
import { usePage } from '@/platform/pages'
import { pagePayments } from './definePayment'
import { describeOpenPayment } from './earlierTries'

/** The text that a page shows above its buttons while the result of one of its payments is unknown. */
export function usePaymentHint() {
  const { id } = usePage()
  return computed(() => describeOpenPayment([...pagePayments].flatMap(({ page, payments }) => page === id ? payments() : [])))
}
