/**
 * A link can sign a guest in to another person's account, for example that of the person who sent it. So the home shows whose account it
 * is until the user has confirmed that they have read it.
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
