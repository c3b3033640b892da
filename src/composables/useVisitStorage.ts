import { effectScope, onScopeDispose, watch } from 'vue'
import { formatAddress, pageStack, usePage, type Page } from '@/platform/pages'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { userKey } from '@/store/userKey'

/** Calls `listener` when this page is closed. The page may be below the current one. */
function onClosed(page: Page, listener: () => unknown) {
  const scope = effectScope(true)
  scope.run(() => watch(() => pageStack.includes(page), () => {
    scope.stop()
    listener()
  }))
}

/**
 * Stores a value for one visit to a page. After a reload the value is still there, but the next visit begins without it. If the value
 * belongs to a page below this one, that page is the `owner`, and the value is stored until it closes.
 */
export function useVisitStorage<Value>(name: string, owner?: Page) {
  const [key, page] = [userKey(name), usePage()]
  const { visit } = owner ?? page
  const stored = getStorage<{ visit?: string, address?: string, value: Value }>(key)
  // Earlier releases didn't store the owner's visit, but the visit or the address of this page. In March 2027, accept only `visit`.
  const isOwn = stored && ([visit, page.visit].includes(stored.visit!) || stored.address === formatAddress(page))
  const forget = () => removeStorage(key)
  if (!isOwn) forget()
  if (owner && owner !== page) onClosed(owner, forget)
  else onScopeDispose(forget)

  return { kept: isOwn ? stored.value : undefined, keep: (value: Value) => setStorage(key, { visit, value }), forget }
}
