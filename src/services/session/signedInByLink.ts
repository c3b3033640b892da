/** A guest whom a link has signed in may be in the account of whoever wrote it: the home says whose it is until they have read it. */
import { ref } from 'vue'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'

const key = 'signedInByLink'
export const isSignedInByLink = ref(Boolean(getStorage(key)))

export function setSignedInByLink(isOne: boolean) {
  isSignedInByLink.value = isOne
  if (isOne) setStorage(key, true)
  else removeStorage(key)
}
