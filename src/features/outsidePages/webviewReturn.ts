/*
 * Passes an address to a web view page through storage, which has room for one record: a new one
 * replaces the last. Taking it removes it only if `visit` matches, so other pages leave it in
 * place.
 */
import { now } from '@/platform/now'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { userKey } from '@/store/userKey'

const key = () => userKey('mp-pay-bridge:return-to-webview')

/** Only the page with this `visit` opens the address. */
export const storeReturnAddress = (visit: string | undefined, url: string, title = '') =>
  setStorage(key(), { visit, url, title, ts: now() })

export function takeReturnAddress(visit: string): { url?: string, title?: string } {
  const record = Object(getStorage(key()))
  if (record.visit !== visit) return {}
  removeStorage(key())
  return record
}
