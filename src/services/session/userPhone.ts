import { quietly } from '@/api/request'
import { showLoading } from '@/platform/dialogs'
import { getStorage, setStorage } from '@/platform/storage'
import { store } from '@/store'
import { asRecord } from '@/utils/shapes'
import { tellOfCommunity } from './houses'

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

const helpKey = 'emergencyPhone'
/** The number to call for help in the community, as far as the phone knows it. */
function knownHelp() {
  const { communityId, number } = asRecord<{ communityId: string, number: string }>(getStorage(helpKey))
  return store.currentCommunity.emergencyPhone || (communityId === store.communityId ? number : undefined)
}

let learnedOf = ''
/** Once a start, where the community's record doesn't say it: who calls for help may be without a network then. */
export async function learnHelp() {
  const { communityId } = store
  if (communityId === learnedOf || store.currentCommunity.emergencyPhone) return
  try {
    const number = await quietly(() => tellOfCommunity('emergencyPhone'))
    learnedOf = communityId
    if (number) setStorage(helpKey, { communityId, number })
  } catch {
    // The next time will do.
  }
}

export async function emergencyPhone() {
  if (!knownHelp()) await waitForAccount()
  return knownHelp() || waitFor(tellOfCommunity('emergencyPhone'))
}
