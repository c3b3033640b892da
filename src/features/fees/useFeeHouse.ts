import { computed, shallowRef } from 'vue'
import { store } from '@/store'
import { getPfpBillSummary, type PropertyFeeHouse } from './api/propertyFee'
import { formatHouseTitle } from './feeTexts'

export function useFeeHouse(houseId: string) {
  const house = shallowRef<PropertyFeeHouse>()
  const isShown = (someHouse: { houseId?: string }) => someHouse.houseId === houseId

  async function loadHouse() {
    // After a reload, the phone knows only the current house.
    if (!isShown(store.currentHouse)) await store.ensureAccount().catch(() => {})
    // The house may be outside the selected community.
    const { communityId = store.communityId } = [store.currentHouse, ...store.houseList].find(isShown) ?? {}
    const houses = await getPfpBillSummary({ communityId })
    house.value = houses.find(isShown)
  }

  return { houseTitle: computed(() => formatHouseTitle(house.value)), loadHouse }
}
