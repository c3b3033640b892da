import { computed, shallowRef } from 'vue'
import { store } from '@/store'
import { getPfpBillSummary, type PropertyFeeHouse } from './api/propertyFee'
import { formatHouseTitle } from './feeTexts'

/** The house whose fees a page is about, found among those of its community for its name. */
export function useFeeHouse(houseId: string) {
  const house = shallowRef<PropertyFeeHouse>()

  async function loadHouse() {
    // Somebody with two houses may be looking at the community of the other one.
    await store.ensureAccount()
    const { communityId } = store.houseList.find(own => own.houseId === houseId) ?? store
    const houses = await getPfpBillSummary({ communityId })
    house.value = houses.find(house => house.houseId === houseId)
  }

  return { houseTitle: computed(() => formatHouseTitle(house.value)), loadHouse }
}
