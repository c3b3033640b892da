import { getUserCommunityList, listAreaCommunities, type UserHouseInfo } from '@/api/house'
import { quietly } from '@/api/request'
import { store } from '@/store'
import { hasAllFacts, type CommunityFact } from '@/store/modules/context'
import { userKey } from '@/store/userKey'
import { appConstants } from '@/utils/appConstants'

const { APPROVED } = appConstants.houseApprovalStatus

/** Loads the user's houses again. Call this when they may have changed on the server. */
export const refreshHouses = () => store.GetUserHouseInfo()

/**
 * Returns the user's house in a community, preferably the current house. Take the community from the returned record, so that both match.
 */
export function houseIn(communityId: string = store.communityId) {
  const isThere = (house: Partial<UserHouseInfo>) => !communityId || house.communityId === communityId
  const approved = store.houseList.filter(({ approvalStatus }) => approvalStatus === APPROVED)
  return [store.currentHouse, ...approved].find(house => house.houseId && isThere(house)) as UserHouseInfo | undefined
}

/** Like `houseIn`, but first loads the user's houses if needed, because the app knows only the current house after a reload. */
export async function findHouse() {
  if (!houseIn()) await store.ensureAccount()
  return houseIn()
}

export const isOwner = (house?: Partial<UserHouseInfo>) => house?.identity === '1'

/** Loads all fields of the current community, because the record of the user's house has only some of them. */
export async function loadCommunityFacts() {
  const { communityId } = store.curSelectedCommunity
  if (!communityId || !store.token) return
  const isTheirs = store.houseList.some(house => house.communityId === communityId && house.approvalStatus === APPROVED)
  const areas = await (isTheirs ? getUserCommunityList() : listAreaCommunities())
  // If a community has no area code, it gets the one of the area in which it is listed.
  const communities = areas.flatMap(({ areaCode, communityInfoList }) =>
    (communityInfoList ?? []).map(community => ({ ...community, areaCode: community.areaCode || areaCode })))
  const found = communities.find(({ id }) => id === communityId)
  // If the user has chosen another community meanwhile, the app doesn't store these fields.
  if (found && store.communityId === communityId) store.RENEW_COMMUNITY(found)
  return found
}

/** Returns a field of the current community. If the app doesn't have it yet, it loads the community. */
export const findCommunityFact = async (fact: CommunityFact) =>
  store.curSelectedCommunity[fact] || (await loadCommunityFacts())?.[fact]

/** The user and the community whose fields have loaded. */
let loadedFor = ''
/** Loads the missing fields of the current community, so that the phone has the emergency number even without a network. */
export async function loadMissingCommunityFacts() {
  const userAndCommunity = userKey(store.communityId)
  if (userAndCommunity === loadedFor || hasAllFacts(houseIn() ?? {})) return
  try {
    await quietly(loadCommunityFacts)
    loadedFor = userAndCommunity
  } catch {
    // The next call of this function tries again.
  }
}
