import { watch, type Ref } from 'vue'
import type { Page } from '@/platform/pages'
import { useVisitStorage } from './useVisitStorage'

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
