/**
 * A link can sign a guest in to the account of another person, such as the person who sent the link. So the home page shows the name of
 * the account until the user has confirmed it.
 */
import { ref } from 'vue'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'

const key = 'signedInByLink'
export const isSignedInByLink = ref(Boolean(getStorage(key)))

export function setSignedInByLink(isByLink: boolean) {
  isSignedInByLink.value = isByLink
  if (isByLink) setStorage(key, true)
  else removeStorage(key)
}
