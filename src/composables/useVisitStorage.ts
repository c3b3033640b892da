import { effectScope, onScopeDispose, watch } from 'vue'
import { formatAddress, pageStack, usePage, type Page } from '@/platform/pages'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { ownKey } from '@/store/ownKey'

/** Calls `end` when the page is closed. It may lie below the one that calls this. */
function onClosed(page: Page, end: () => unknown) {
  const scope = effectScope(true)
  scope.run(() => watch(() => pageStack.includes(page), () => {
    scope.stop()
    end()
  }))
}

/**
 * Stores a value for one visit to a page, so that a reload goes on with it. The next visit begins without it. A value that belongs to
 * a page below, its `owner`, stays for as long as that page is open.
 */
export function useVisitStorage<Value>(name: string, owner?: Page) {
  const [key, page] = [ownKey(name), usePage()]
  const { visit } = owner ?? page
  const stored = getStorage<{ visit?: string, address?: string, value: Value }>(key)
  // Earlier releases knew a visit by its page's address, and no owner. Drop this in March 2027.
  const isOwn = stored && ([visit, page.visit].includes(stored.visit!) || stored.address === formatAddress(page))
  const forget = () => removeStorage(key)
  if (!isOwn) forget()
  if (owner && owner !== page) onClosed(owner, forget)
  else onScopeDispose(forget)

  return { kept: isOwn ? stored.value : undefined, keep: (value: Value) => setStorage(key, { visit, value }), forget }
}
