import { showLoading } from '@/platform/dialogs'
import { store } from '@/store'
import { findCommunityFact } from './houses'

async function waitFor<Found>(answer: Promise<Found>) {
  const hideLoading = showLoading()
  const found = await answer.catch(() => undefined) // the user already has a message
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

/** Returns the community's emergency number. If it isn't on the phone, it loads first. */
export async function emergencyPhone() {
  if (!store.currentCommunity.emergencyPhone) await waitForAccount()
  return store.currentCommunity.emergencyPhone || waitFor(findCommunityFact('emergencyPhone'))
}
