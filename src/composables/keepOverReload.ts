import { onScopeDispose, watch, type Ref } from 'vue'
import { formatAddress, usePage } from '@/platform/pages'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { ownKey } from '@/store/ownKey'

/**
 * Keeps a choice, or a short form, until its page is left, for an app that starts anew on it: phones end it while the user is
 * at the map or the camera, and a coupon that is gone then would make the price higher without a word.
 */
export function keepOverReload<Value>(name: string, choice: Ref<Value>) {
  const [key, address] = [ownKey(`kept:${name}`), formatAddress(usePage())]
  const kept = getStorage<{ address: string, value: Value }>(key)
  if (kept && kept.address === address) choice.value = kept.value
  watch(choice, value => setStorage(key, { address, value }), { deep: true })
  onScopeDispose(() => removeStorage(key))
}
