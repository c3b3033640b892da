import { getUserCommunityList, listAreaCommunities, type UserHouseInfo } from '@/api/house'
import { quietly } from '@/api/request'
import { store } from '@/store'
import { saysAll, type CommunityFact } from '@/store/modules/context'
import { ownKey } from '@/store/ownKey'
import { appConstants } from '@/utils/appConstants'

const { APPROVED } = appConstants.houseApprovalStatus

/** Asks the service who lives where now: after the user has changed something, or when somebody else may have. */
export const refreshHouses = () => store.GetUserHouseInfo()

/**
 * The house that the user acts for in a community, the chosen one unless told otherwise: the current house if it stands
 * there, else another of theirs that isn't waiting for review. Whatever names a house and its community takes both from this
 * one record.
 */
export function houseIn(communityId: string = store.communityId) {
  const standsThere = (house: Partial<UserHouseInfo>) => !communityId || house.communityId === communityId
  const approved = store.houseList.filter(({ approvalStatus }) => approvalStatus === APPROVED)
  return [store.currentHouse, ...approved].find(house => house.houseId && standsThere(house)) as UserHouseInfo | undefined
}

/** The same for a form: after a reload the phone knows only the current house, which may stand elsewhere. */
export async function findHouse() {
  if (!houseIn()) await store.ensureAccount()
  return houseIn()
}

export const isOwner = (house?: Partial<UserHouseInfo>) => house?.identity === '1'

/** Asks the service what it says of the current community today: a house there needn't say all, and the user may have none. */
export async function loadCommunityFacts() {
  const { communityId } = store.curSelectedCommunity
  if (!communityId || !store.token) return
  const isTheirs = store.houseList.some(house => house.communityId === communityId && house.approvalStatus === APPROVED)
  const areas = await (isTheirs ? getUserCommunityList() : listAreaCommunities())
  // Some communities have their area's code only there.
  const communities = areas.flatMap(({ areaCode, communityInfoList }) =>
    (communityInfoList ?? []).map(community => ({ ...community, areaCode: community.areaCode || areaCode })))
  const found = communities.find(({ id }) => id === communityId)
  // The user may have moved on meanwhile.
  if (found && store.communityId === communityId) store.RENEW_COMMUNITY(found)
  return found
}

/** What is known of the current community. The service is asked only for what isn't. */
export const findCommunityFact = async (fact: CommunityFact) =>
  store.curSelectedCommunity[fact] || (await loadCommunityFacts())?.[fact]

let learnedOf = ''
/** Once a start, the phone hears of the community what its house doesn't say: who calls for help may be without a network. */
export async function loadMissingCommunityFacts() {
  const place = ownKey(store.communityId)
  if (place === learnedOf || saysAll(houseIn() ?? {})) return
  try {
    await quietly(loadCommunityFacts)
    learnedOf = place
  } catch {
    // The next time will do.
  }
}
