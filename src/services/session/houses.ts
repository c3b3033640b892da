import { getUserCommunityList, listAreaCommunities, type UserHouseInfo } from '@/api/house'
import { quietly } from '@/api/request'
import { store } from '@/store'
import { hasAllFacts, type CommunityFact } from '@/store/modules/context'
import { userKey } from '@/store/userKey'
import { appConstants } from '@/utils/appConstants'

const { APPROVED } = appConstants.houseApprovalStatus

/** Loads the user's houses again, since the user or somebody else may have changed them. */
export const refreshHouses = () => store.GetUserHouseInfo()

/**
 * Returns the user's house in a community. This is the current house if it is in that community, otherwise another approved one. If you
 * need the house and its community, take both from this record, so that they match.
 */
export function houseIn(communityId: string = store.communityId) {
  const standsThere = (house: Partial<UserHouseInfo>) => !communityId || house.communityId === communityId
  const approved = store.houseList.filter(({ approvalStatus }) => approvalStatus === APPROVED)
  return [store.currentHouse, ...approved].find(house => house.houseId && standsThere(house)) as UserHouseInfo | undefined
}

/** Like `houseIn`, but loads the user's houses first if needed. After a reload, the app only knows the current house. */
export async function findHouse() {
  if (!houseIn()) await store.ensureAccount()
  return houseIn()
}

export const isOwner = (house?: Partial<UserHouseInfo>) => house?.identity === '1'

/** Loads the current community from the server. This is needed because the record of a house doesn't have all fields of its community. */
export async function loadCommunityFacts() {
  const { communityId } = store.curSelectedCommunity
  if (!communityId || !store.token) return
  const isTheirs = store.houseList.some(house => house.communityId === communityId && house.approvalStatus === APPROVED)
  const areas = await (isTheirs ? getUserCommunityList() : listAreaCommunities())
  // If a community has no area code, it gets the one of the area in which it is listed.
  const communities = areas.flatMap(({ areaCode, communityInfoList }) =>
    (communityInfoList ?? []).map(community => ({ ...community, areaCode: community.areaCode || areaCode })))
  const found = communities.find(({ id }) => id === communityId)
  // Stores the fields, unless the user has chosen another community meanwhile.
  if (found && store.communityId === communityId) store.RENEW_COMMUNITY(found)
  return found
}

/** Returns a field of the current community. If the app doesn't have it yet, it loads the community. */
export const findCommunityFact = async (fact: CommunityFact) =>
  store.curSelectedCommunity[fact] || (await loadCommunityFacts())?.[fact]

let learnedOf = ''
/** Loads the missing fields of the community, once after each start. So the emergency number is on the phone when there is no network. */
export async function loadMissingCommunityFacts() {
  const place = userKey(store.communityId)
  if (place === learnedOf || hasAllFacts(houseIn() ?? {})) return
  try {
    await quietly(loadCommunityFacts)
    learnedOf = place
  } catch {
    // The next call of this function tries again.
  }
}
