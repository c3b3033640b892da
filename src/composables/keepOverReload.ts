import { watch, type Ref } from 'vue'
import type { Page } from '@/platform/pages'
import { useVisitStorage } from './useVisitStorage'

/**
 * Keeps a choice, or a short form, when the app starts again on the same page. Phones end an app while its user is at the map or the
 * camera; a coupon lost that way would raise the price without a word. Returns a function that forgets the choice. The choice may
 * belong to a page below, its `owner`.
 */
export function keepOverReload<Value>(name: string, choice: Ref<Value>, owner?: Page) {
  const { kept, keep, forget } = useVisitStorage<Value>(`kept:${name}`, owner)
  if (kept !== undefined) choice.value = kept
  watch(choice, keep, { deep: true })
  return forget
}
