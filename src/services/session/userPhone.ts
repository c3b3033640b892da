import { hideLoading, showLoading } from '@/platform/dialogs'
import { store } from '@/store'

/** The number by which outside sites know the user. Right after a sign-in it is waited for. */
export async function userPhone() {
  if (store.token && !store.userInfo.phonenumber && !store.isAccountLoaded()) {
    showLoading()
    await store.ensureAccount().catch(() => {}) // the user has been told
    hideLoading()
  }
  return store.userInfo.phonenumber
}
