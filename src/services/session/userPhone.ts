import { showLoading } from '@/platform/dialogs'
import { store } from '@/store'

/** Right after a sign-in the user and their community are still to come. */
async function waitForAccount() {
  if (!store.token || store.isAccountLoaded()) return
  const hideLoading = showLoading()
  await store.ensureAccount().catch(() => {}) // the user has been told
  hideLoading()
}

/** The number by which outside sites know the user. */
export async function userPhone() {
  if (!store.userInfo.phonenumber) await waitForAccount()
  return store.userInfo.phonenumber
}

/** The number to call for help in the community. */
export async function emergencyPhone() {
  if (!store.currentCommunity.emergencyPhone) await waitForAccount()
  return store.currentCommunity.emergencyPhone
}
