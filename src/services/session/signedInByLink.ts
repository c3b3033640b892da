/** The home page shows the account's name until the user confirms it, because a link can sign them in to somebody else's account. */
import { ref } from 'vue'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'

const key = 'signedInByLink'
export const isSignedInByLink = ref(Boolean(getStorage(key)))

export function setSignedInByLink(isByLink: boolean) {
  isSignedInByLink.value = isByLink
  if (isByLink) setStorage(key, true)
  else removeStorage(key)
}
