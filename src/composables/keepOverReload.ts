import { computed, watch, type Ref } from 'vue'
import { formatAddress, pageStack, type Page } from '@/platform/pages'
import { storePendingFiles } from '@/platform/phoneFiles'
import { getStorage, onRemovedByOtherTab, removeStorage, setStorage, storageKeys } from '@/platform/storage'
import { wait } from '@/platform/timers'
import { wantedPages } from '@/services/session/wantedPage'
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

/**
 * For the fields that aren't in the draft of a stored record. A field that has changed on the server meanwhile isn't overwritten.
 * Call this after `useDraft`.
 */
export function keepChangesOverReload(name: string, form: Record<string, unknown>, isPrivate: (field: string) => boolean) {
  const initial = { ...form }
  keepOverReload(name, computed({
    get: () => Object.entries(form)
      .filter(([field, now]) => isPrivate(field) && now !== initial[field])
      .map(([field, now]) => ({ field, before: initial[field], now })),
    set(changes) {
      for (const { field, before, now } of changes) if (before === initial[field]) form[field] = now
    },
  }))
}

const isKept = (key: string) => /^(?:user:[^:]*:)?kept:/.test(key)
/**
 * The pages from before a sign-in open again after it. In March 2027, `page.visit === visit` is enough, because only earlier releases have
 * stored the address.
 */
const isPageOpen = ({ visit, address }: StoredVisit) =>
  [...pageStack, ...wantedPages.value].some(page => visit ? page.visit === visit : formatAddress(page) === address)

/**
 * The phone may have ended the app before its pages could remove their private entries. Call this at each start, when the pages from before
 * a reload are open again.
 */
export async function forgetClosedPages() {
  const closed = storageKeys().filter(key => isKept(key) && !isPageOpen(Object(getStorage(key))))
  closed.forEach(removeStorage)
  // The start can't know which pages are open in other browser tabs, so these put back what their pages need.
  onRemovedByOtherTab((key, value) => void (isKept(key) && isPageOpen(Object(value)) && setStorage(key, value)))
  await wait(1000)
  for (const key of closed) if (!getStorage(key)) void storePendingFiles(key, [])
}
