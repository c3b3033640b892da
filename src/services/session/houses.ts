import { getUserCommunityList, type UserHouseInfo } from '@/api/house'
import { store } from '@/store'
import { appConstants } from '@/utils/appConstants'

/**
 * Asks the service who lives where now: after the user has changed something, or when somebody else may have. The home
 * goes along when their current house has become another.
 */
export async function refreshHouses() {
  const before = store.currentHouse.houseId
  await store.GetUserHouseInfo()
  const { houseId } = store.currentHouse
  if (houseId && houseId !== before) store.SET_currentHouse(store.currentHouse)
  // They may have been waiting for one in the community that they look at. The house that they have chosen there stays.
  else if (store.communityId && store.communityId !== store.currentHouse.communityId) store.SET_currentCommunity(store.currentCommunity)
}

/**
 * The house that the user acts for in a community, the chosen one unless told otherwise: the current house if it stands
 * there, else another of theirs that isn't waiting for review. Whatever names a house and its community takes both from this
 * one record.
 */
export function houseIn(communityId: string = store.communityId) {
  const standsThere = (house: Partial<UserHouseInfo>) => !communityId || house.communityId === communityId
  const approved = store.houseList.filter(({ approvalStatus }) => approvalStatus === appConstants.houseApprovalStatus.APPROVED)
  return [store.currentHouse, ...approved].find(house => house.houseId && standsThere(house)) as UserHouseInfo | undefined
}

/** The same for a form: after a reload the phone knows only the current house, which may stand elsewhere. */
export async function findHouse() {
  if (!houseIn()) await store.ensureAccount()
  return houseIn()
}

export const isOwner = (house?: Partial<UserHouseInfo>) => house?.identity === '1'

/** What the current community says of itself. Who lives there may know it only by their house, which needn't name this. */
export async function tellOfCommunity(field: 'areaCode' | 'emergencyPhone' | 'isTemporaryParking') {
  const { communityId, [field]: known } = store.curSelectedCommunity
  if (known || !communityId || !store.token) return known
  const areas = await getUserCommunityList()
  return areas.flatMap(({ communityInfoList }) => communityInfoList ?? []).find(({ id }) => id === communityId)?.[field]
}
