/** Where an outside page is shown again, once WeChat has been asked for it. */
import { now } from '@/platform/now'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { ownKey } from '@/store/ownKey'

const key = () => ownKey('mp-pay-bridge:return-to-webview')

export const keepReturnAddress = (url: string, title = '') => setStorage(key(), { url, title, ts: now() })

/** Answers it once. */
export function takeReturnAddress(): { url?: string, title?: string } {
  const record = Object(getStorage(key()))
  removeStorage(key())
  return record
}
