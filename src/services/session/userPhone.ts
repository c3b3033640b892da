import { pageDialogs } from '@/platform/dialogs'
import { store } from '@/store'
import { findCommunityFact } from './houses'

async function waitFor<Found>(answer: Promise<Found>) {
  const hideLoading = pageDialogs().showLoading()
  const found = await answer.catch(() => undefined) // The user has already seen an error message.
  hideLoading()
  return found
}

const waitForAccount = async () => void (store.token && !store.isAccountLoaded() && await waitFor(store.ensureAccount()))

/** Outside sites identify the user by this number. */
export async function userPhone() {
  if (!store.userInfo.phonenumber) await waitForAccount()
  return store.userInfo.phonenumber
}

export async function emergencyPhone() {
  if (!store.currentCommunity.emergencyPhone) await waitForAccount()
  return store.currentCommunity.emergencyPhone || waitFor(findCommunityFact('emergencyPhone'))
}
