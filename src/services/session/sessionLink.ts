/** The home page shows the account's name until the user confirms it, because a link can sign them in to somebody else's account. */
import { ref } from 'vue'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'

const key = 'signedInByLink'

/** The visit to the page whose link has signed the user in. It is empty after the user has confirmed the account. */
export const sessionLink = ref(getStorage<string>(key))

/** The stored value counts from the next start. */
export const storeSessionLink = (visit: string) => visit ? setStorage(key, visit) : removeStorage(key)

export function setSessionLink(visit: string) {
  sessionLink.value = visit
  storeSessionLink(visit)
}
