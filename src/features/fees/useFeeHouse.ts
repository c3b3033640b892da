import { computed, shallowRef } from 'vue'
import { store } from '@/store'
import { getPfpBillSummary, type PropertyFeeHouse } from './api/propertyFee'
import { formatHouseTitle } from './feeTexts'

/** The house whose fees a page is about, found among those of the community for its name. */
export function useFeeHouse(houseId: string) {
  const house = shallowRef<PropertyFeeHouse>()

  async function loadHouse() {
    const houses = await getPfpBillSummary({ communityId: store.communityId })
    house.value = houses.find(house => house.houseId === houseId)
  }

  return { houseTitle: computed(() => formatHouseTitle(house.value)), loadHouse }
}
