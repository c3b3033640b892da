import { getUserCommunityList, listAreaCommunities, type UserHouseInfo } from '@/api/house'
import { quietly } from '@/api/request'
import { store } from '@/store'
import { saysAll, type CommunityFact } from '@/store/modules/context'
import { ownKey } from '@/store/ownKey'
import { appConstants } from '@/utils/appConstants'

const { APPROVED } = appConstants.houseApprovalStatus

/** Loads the user's houses again, after a change by them or by others. */
export const refreshHouses = () => store.GetUserHouseInfo()

/**
 * Returns the house for which the user acts in a community: the current house if it is there, else another approved one. Take both
 * the house and its community from this record, so that they match.
 */
export function houseIn(communityId: string = store.communityId) {
  const standsThere = (house: Partial<UserHouseInfo>) => !communityId || house.communityId === communityId
  const approved = store.houseList.filter(({ approvalStatus }) => approvalStatus === APPROVED)
  return [store.currentHouse, ...approved].find(house => house.houseId && standsThere(house)) as UserHouseInfo | undefined
}

/** Like `houseIn`, but loads the user's houses if needed. After a reload only the current house is known. */
export async function findHouse() {
  if (!houseIn()) await store.ensureAccount()
  return houseIn()
}

export const isOwner = (house?: Partial<UserHouseInfo>) => house?.identity === '1'

/** Loads the current community from the service. A house doesn't have all of its fields. */
export async function loadCommunityFacts() {
  const { communityId } = store.curSelectedCommunity
  if (!communityId || !store.token) return
  const isTheirs = store.houseList.some(house => house.communityId === communityId && house.approvalStatus === APPROVED)
  const areas = await (isTheirs ? getUserCommunityList() : listAreaCommunities())
  // Some communities have no area code of their own, only their group has it.
  const communities = areas.flatMap(({ areaCode, communityInfoList }) =>
    (communityInfoList ?? []).map(community => ({ ...community, areaCode: community.areaCode || areaCode })))
  const found = communities.find(({ id }) => id === communityId)
  // The user may have changed the community meanwhile.
  if (found && store.communityId === communityId) store.RENEW_COMMUNITY(found)
  return found
}

/** Returns a field of the current community. It is loaded only if it is missing. */
export const findCommunityFact = async (fact: CommunityFact) =>
  store.curSelectedCommunity[fact] || (await loadCommunityFacts())?.[fact]

let learnedOf = ''
/** Loads the missing fields of the community, once after each start. The emergency number must be there without a network. */
export async function loadMissingCommunityFacts() {
  const place = ownKey(store.communityId)
  if (place === learnedOf || saysAll(houseIn() ?? {})) return
  try {
    await quietly(loadCommunityFacts)
    learnedOf = place
  } catch {
    // The next call tries again.
  }
}
