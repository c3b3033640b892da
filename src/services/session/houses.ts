import { quietly } from '@/api/failures'
import { getUserCommunityList, houseIdentities, listAreaCommunities, type UserHouseInfo } from '@/api/house'
import { approvalStates } from '@/api/states'
import { store } from '@/store'
import { hasAllFacts, type CommunityFact } from '@/store/modules/context'
import { userKey } from '@/store/userKey'

export const refreshHouses = () => store.GetUserHouseInfo()

/** The ids of the user's records, not of the houses. Nobody has to tell users what they have given up themselves. */
export const givenUpHouses = new Set<string>()

export const isWaiting = (house: Partial<UserHouseInfo>) => house.approvalStatus === approvalStates.pending

/** Returns the user's current house in this community. If that still waits for its approval, an approved house there comes first. */
export function houseIn(communityId: string = store.communityId) {
  const isThere = (house: Partial<UserHouseInfo>) => !communityId || house.communityId === communityId
  const { currentHouse } = store
  const approved = store.houseList.filter(({ approvalStatus }) => approvalStatus === approvalStates.approved)
  const houses = isWaiting(currentHouse) ? [...approved, currentHouse] : [currentHouse, ...approved]
  return houses.find(house => house.houseId && isThere(house)) as UserHouseInfo | undefined
}

/** After a reload, the app knows only the current house. If that waits, this or another house may have been approved meanwhile. */
export async function findHouse() {
  const house = houseIn()
  if (!house) await store.ensureAccount()
  else if (isWaiting(house)) await quietly(refreshHouses).catch(() => {}) // Without an answer, the known house is good enough.
  return houseIn()
}

export const isOwner = (house?: Partial<UserHouseInfo>) => house?.identity === houseIdentities.owner

/** The record of the user's house has only some of the community's fields. */
export async function loadCommunityFacts() {
  const { communityId } = store.curSelectedCommunity
  if (!communityId || !store.token) return
  const isTheirs = store.houseList.some(house => house.communityId === communityId && house.approvalStatus === approvalStates.approved)
  const areas = await (isTheirs ? getUserCommunityList() : listAreaCommunities())
  const communities = areas.flatMap(({ areaCode, communityInfoList }) =>
    (communityInfoList ?? []).map(community => ({ ...community, areaCode: community.areaCode || areaCode })))
  const found = communities.find(({ id }) => id === communityId)
  if (found && store.communityId === communityId) store.RENEW_COMMUNITY(found)
  return found
}

export const findCommunityFact = async (fact: CommunityFact) =>
  store.curSelectedCommunity[fact] || (await loadCommunityFacts())?.[fact]

let loadedFor = ''
export async function loadMissingCommunityFacts() {
  const { communityId, currentHouse } = store
  const userAndCommunity = userKey(communityId)
  // The store has already taken these facts from the current house.
  const areKnown = currentHouse.communityId === communityId && hasAllFacts(currentHouse)
  if (userAndCommunity === loadedFor || areKnown) return
  try {
    await quietly(loadCommunityFacts)
    loadedFor = userAndCommunity
  } catch {
    // The next call of this function tries again.
  }
}
