import { watch, type Ref } from 'vue'
import type { Page } from '@/platform/pages'
import { useVisitStorage } from './useVisitStorage'

/**
 * Keeps a choice, or a short form, for an app that starts anew on its page: phones end it while the user is at the map or the
 * camera, and a coupon that is gone then would make the price higher without a word. Answers how to let go of what is done.
 * It may belong to a page below, its `owner`.
 */
export function keepOverReload<Value>(name: string, choice: Ref<Value>, owner?: Page) {
  const { kept, keep, forget } = useVisitStorage<Value>(`kept:${name}`, owner)
  if (kept !== undefined) choice.value = kept
  watch(choice, keep, { deep: true })
  return forget
}
