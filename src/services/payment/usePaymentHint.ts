import { computed } from 'vue'
import { usePage } from '@/platform/pages'
import { awaited } from './definePayment'
import { hintOf } from './earlierTries'

/** The text about open payments that the page is waiting for. */
export function usePaymentHint() {
  const { id } = usePage()
  return computed(() => hintOf([...awaited].flatMap(({ page, payments }) => page === id ? payments() : [])))
}
