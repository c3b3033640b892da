/**
 * A link may have signed a guest in to the account of the person who wrote it. So the home shows whose account it is until the user
 * has read it.
 */
import { ref } from 'vue'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'

const key = 'signedInByLink'
export const isSignedInByLink = ref(Boolean(getStorage(key)))

export function setSignedInByLink(isOne: boolean) {
  isSignedInByLink.value = isOne
  if (isOne) setStorage(key, true)
  else removeStorage(key)
}
