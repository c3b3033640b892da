import { watch, type Ref } from 'vue'
import type { Page } from '@/platform/pages'
import { useVisitStorage } from './useVisitStorage'

export function keepOverReload<Value>(
  name: string,
  choice: Ref<Value>,
  /** The choice is stored until this page closes. If it is missing, the choice is stored until the current page closes. */
  owner?: Page,
) {
  const { kept, keep, forget } = useVisitStorage<Value>(`kept:${name}`, owner)
  if (kept !== undefined) choice.value = kept
  watch(choice, keep, { deep: true })
  return forget
}
