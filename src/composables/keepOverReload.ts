import { watch, type Ref } from 'vue'
import type { Page } from '@/platform/pages'
import { useVisitStorage } from './useVisitStorage'

/**
 * Stores a choice, or a short form, so that it is still there after the app has restarted on the same page. Phones may end the app while
 * the user is in the map or the camera app. Without the stored choice, a coupon would be lost, and the user would pay more. Returns a
 * function that deletes the stored choice. If the choice belongs to a page below this one, that page is the `owner`.
 */
export function keepOverReload<Value>(name: string, choice: Ref<Value>, owner?: Page) {
  const { kept, keep, forget } = useVisitStorage<Value>(`kept:${name}`, owner)
  if (kept !== undefined) choice.value = kept
  watch(choice, keep, { deep: true })
  return forget
}
