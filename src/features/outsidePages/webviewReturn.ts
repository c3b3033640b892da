import { now } from '@/platform/now'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { userKey } from '@/store/userKey'

const key = () => userKey('mp-pay-bridge:return-to-webview')

export const storeReturnAddress = (url: string, title = '') => setStorage(key(), { url, title, ts: now() })

export function takeReturnAddress(): { url?: string, title?: string } {
  const record = Object(getStorage(key()))
  removeStorage(key())
  return record
}
