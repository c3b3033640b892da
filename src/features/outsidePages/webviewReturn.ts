/** The address at which an outside page opens again after a payment or a login in WeChat. */
import { now } from '@/platform/now'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { userKey } from '@/store/userKey'

const key = () => userKey('mp-pay-bridge:return-to-webview')

export const storeReturnAddress = (url: string, title = '') => setStorage(key(), { url, title, ts: now() })

/** Reads the address and deletes it. */
export function takeReturnAddress(): { url?: string, title?: string } {
  const record = Object(getStorage(key()))
  removeStorage(key())
  return record
}
