import { effectScope, onScopeDispose, watch } from 'vue'
import { formatAddress, pageStack, usePage, type Page } from '@/platform/pages'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { userKey } from '@/store/userKey'

function onClosed(page: Page, listener: () => unknown) {
  const scope = effectScope(true)
  scope.run(() => watch(() => pageStack.includes(page), () => {
    scope.stop()
    listener()
  }))
}

export interface StoredVisit<Value = unknown> {
  visit?: string
  /** Only earlier releases stored the address. In March 2027, delete this field, and make `visit` required. */
  address?: string
  value: Value
}

/** Stores a value on the phone until this page closes, or until `owner` closes if it is given. The value survives a reload. */
export function useVisitStorage<Value>(name: string, owner?: Page) {
  const [key, page] = [userKey(name), usePage()]
  const { visit } = owner ?? page
  const stored = getStorage<StoredVisit<Value>>(key)
  // Earlier releases stored the visit or the address of this page, even with an `owner`. In March 2027, `stored.visit === visit` is enough.
  const isOwn = stored && ([visit, page.visit].includes(stored.visit!) || stored.address === formatAddress(page))
  const forget = () => removeStorage(key)
  if (!isOwn) forget()
  if (owner && owner !== page) onClosed(owner, forget)
  else onScopeDispose(forget)

  return { kept: isOwn ? stored.value : undefined, keep: (value: Value) => setStorage(key, { visit, value }), forget }
}
