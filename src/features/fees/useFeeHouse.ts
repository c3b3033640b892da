import { computed, shallowRef } from 'vue'
import { store } from '@/store'
import { getPfpBillSummary, type PropertyFeeHouse } from './api/propertyFee'
import { formatHouseTitle } from './feeTexts'

export function useFeeHouse(houseId: string) {
  const house = shallowRef<PropertyFeeHouse>()

  async function loadHouse() {
    await store.ensureAccount()
    // The house may be outside the selected community.
    const { communityId } = store.houseList.find(userHouse => userHouse.houseId === houseId) ?? store
    const houses = await getPfpBillSummary({ communityId })
    house.value = houses.find(house => house.houseId === houseId)
  }

  return { houseTitle: computed(() => formatHouseTitle(house.value)), loadHouse }
}
