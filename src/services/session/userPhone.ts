import { showLoading } from '@/platform/dialogs'
import { store } from '@/store'
import { findCommunityFact } from './houses'

async function waitFor<Found>(answer: Promise<Found>) {
  const hideLoading = showLoading()
  const found = await answer.catch(() => undefined) // the user has been told
  hideLoading()
  return found
}

/** Right after a sign-in, the user and their community are still loading. */
const waitForAccount = async () => void (store.token && !store.isAccountLoaded() && await waitFor(store.ensureAccount()))

/** Returns the phone number by which outside sites know the user. */
export async function userPhone() {
  if (!store.userInfo.phonenumber) await waitForAccount()
  return store.userInfo.phonenumber
}

/** Returns the community's emergency number, at once if the phone has it. */
export async function emergencyPhone() {
  if (!store.currentCommunity.emergencyPhone) await waitForAccount()
  return store.currentCommunity.emergencyPhone || waitFor(findCommunityFact('emergencyPhone'))
}
