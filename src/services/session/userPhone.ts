import { getUserCommunityList } from '@/api/house'
import { showLoading } from '@/platform/dialogs'
import { store } from '@/store'

async function waitFor<Found>(answer: Promise<Found>) {
  const hideLoading = showLoading()
  const found = await answer.catch(() => undefined) // the user has been told
  hideLoading()
  return found
}

/** Right after a sign-in the user and their community are still to come. */
const waitForAccount = async () => void (store.token && !store.isAccountLoaded() && await waitFor(store.ensureAccount()))

/** The number by which outside sites know the user. */
export async function userPhone() {
  if (!store.userInfo.phonenumber) await waitForAccount()
  return store.userInfo.phonenumber
}

/** The number to call for help in the community, which a house there may not name. */
export async function emergencyPhone() {
  if (!store.currentCommunity.emergencyPhone) await waitForAccount()
  const { emergencyPhone, communityId } = store.currentCommunity
  if (emergencyPhone || !communityId || !store.token) return emergencyPhone
  const areas = await waitFor(getUserCommunityList())
  return areas?.flatMap(area => area.communityInfoList ?? []).find(({ id }) => id === communityId)?.emergencyPhone
}
