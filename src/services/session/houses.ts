import { store } from '@/store'

/**
 * Asks the service who lives where now: after the user has changed something, or when somebody else may have. The home
 * goes along when their current house has become another.
 */
export async function refreshHouses() {
  const before = store.currentHouse.houseId
  await store.GetUserHouseInfo()
  const { houseId } = store.currentHouse
  if (houseId && String(houseId) !== String(before)) store.SET_currentHouse(store.currentHouse)
}
