import { showLoading } from '@/platform/dialogs'
import { store } from '@/store'
import { findCommunityFact } from './houses'

/** Shows a loading indicator until the answer has come. If the call fails, it returns nothing. */
async function waitFor<Found>(answer: Promise<Found>) {
  const hideLoading = showLoading()
  const found = await answer.catch(() => undefined) // The user has already seen an error message.
  hideLoading()
  return found
}

/** Waits until the account is loaded. Right after a sign-in it may still be loading. */
const waitForAccount = async () => void (store.token && !store.isAccountLoaded() && await waitFor(store.ensureAccount()))

/** Returns the user's phone number. Outside sites identify the user by it. */
export async function userPhone() {
  if (!store.userInfo.phonenumber) await waitForAccount()
  return store.userInfo.phonenumber
}

/** Returns the emergency number of the user's community, from the phone or from the server. */
export async function emergencyPhone() {
  if (!store.currentCommunity.emergencyPhone) await waitForAccount()
  return store.currentCommunity.emergencyPhone || waitFor(findCommunityFact('emergencyPhone'))
}
