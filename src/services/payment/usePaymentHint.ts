import { computed } from 'vue'
import { usePage } from '@/platform/pages'
import { awaited } from './definePayment'
import { hintOf } from './earlierTries'

/** What the page waits to hear of a payment that was left open. */
export function usePaymentHint() {
  const { id } = usePage()
  return computed(() => hintOf([...awaited].flatMap(({ page, payments }) => page === id ? payments() : [])))
}
