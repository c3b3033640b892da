import { watch, type Ref } from 'vue'
import type { Page } from '@/platform/pages'
import { useVisitStorage } from './useVisitStorage'

/**
 * Stores the user's choice, or a short form, while the page is open. The phone may end the app while the user is in another app, such as
 * the camera. After the restart, the page has the choice again. Returns a function that deletes the stored choice.
 */
export function keepOverReload<Value>(
  name: string,
  choice: Ref<Value>,
  /** Set this if the choice belongs to a page below this one. Then it is stored until that page closes. */
  owner?: Page,
) {
  const { kept, keep, forget } = useVisitStorage<Value>(`kept:${name}`, owner)
  if (kept !== undefined) choice.value = kept
  watch(choice, keep, { deep: true })
  return forget
}
