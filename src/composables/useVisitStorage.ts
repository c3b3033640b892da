import { onScopeDispose } from 'vue'
import { createUserCheck } from '@/api/token'
import { formatAddress, usePage } from '@/platform/pages'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { ownKey } from '@/store/ownKey'

/**
 * What the phone keeps for one visit to a page: a reload, or the same user's new sign-in, goes on with it. Whoever opens the page
 * anew begins anew.
 */
export function useVisitStorage<Value>(name: string) {
  const [key, page, isSameSession] = [ownKey(name), usePage(), createUserCheck()]
  const { visit } = page
  const stored = getStorage<{ visit?: string, address?: string, value: Value }>(key)
  // An earlier release knew a visit by its page's address.
  const isOwn = stored && (stored.visit === visit || stored.address === formatAddress(page))
  const forget = () => removeStorage(key)
  if (!isOwn) forget()
  // A session that has ended closes the page, too, and opens it again with the next one.
  onScopeDispose(() => isSameSession() && forget())

  return { kept: isOwn ? stored.value : undefined, keep: (value: Value) => setStorage(key, { visit, value }), forget }
}
