import { watch, type Ref } from 'vue'
import { formatAddress, pageStack, type Page } from '@/platform/pages'
import { getStorage, onRemovedByOtherTab, removeStorage, setStorage, storageKeys } from '@/platform/storage'
import { isPageWanted } from '@/services/session/wantedPage'
import { useVisitStorage, type StoredVisit } from './useVisitStorage'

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

const isKept = (key: string) => /^(?:user:[^:]*:)?kept:/.test(key)
const isPageOpen = ({ visit, address }: StoredVisit) =>
  pageStack.some(page => page.visit === visit || formatAddress(page) === address) || isPageWanted(visit)

/**
 * The phone may have ended the app before its pages could remove their private entries. Call this at each start, when the pages from before
 * a reload are open again.
 */
export function forgetClosedPages() {
  for (const key of storageKeys().filter(isKept)) if (!isPageOpen(Object(getStorage(key)))) removeStorage(key)
  // A start in another browser tab can't know which pages are open in this one.
  onRemovedByOtherTab((key, value) => void (isKept(key) && isPageOpen(Object(value)) && setStorage(key, value)))
}
