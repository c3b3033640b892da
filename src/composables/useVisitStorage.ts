import { effectScope, onScopeDispose, watch } from 'vue'
import { formatAddress, pageStack, usePage, type Page } from '@/platform/pages'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { ownKey } from '@/store/ownKey'

/** Runs when a page is closed that lies below the one shown. */
function onClosed(page: Page, end: () => unknown) {
  const scope = effectScope(true)
  scope.run(() => watch(() => pageStack.includes(page), () => {
    scope.stop()
    end()
  }))
}

/**
 * What the phone keeps for one visit to a page: a reload goes on with it. Whoever opens the page anew begins anew. What belongs to a
 * page below, the `owner`, is kept for as long as that one stays open.
 */
export function useVisitStorage<Value>(name: string, owner?: Page) {
  const [key, page] = [ownKey(name), usePage()]
  const { visit } = owner ?? page
  const stored = getStorage<{ visit?: string, address?: string, value: Value }>(key)
  // Earlier releases knew a visit by its page's address, and no owner.
  const isOwn = stored && ([visit, page.visit].includes(stored.visit!) || stored.address === formatAddress(page))
  const forget = () => removeStorage(key)
  if (!isOwn) forget()
  if (owner && owner !== page) onClosed(owner, forget)
  else onScopeDispose(forget)

  return { kept: isOwn ? stored.value : undefined, keep: (value: Value) => setStorage(key, { visit, value }), forget }
}
