import { computed, shallowRef } from 'vue'
import { store } from '@/store'
import { getPfpBillSummary, type PropertyFeeHouse } from './api/propertyFee'
import { formatHouseTitle } from './feeTexts'

/** Loads the name of the house whose fees a page shows. */
export function useFeeHouse(houseId: string) {
  const house = shallowRef<PropertyFeeHouse>()

  async function loadHouse() {
    // The house may belong to another community than the one that the user has selected.
    await store.ensureAccount()
    const { communityId } = store.houseList.find(own => own.houseId === houseId) ?? store
    const houses = await getPfpBillSummary({ communityId })
    house.value = houses.find(house => house.houseId === houseId)
  }

  return { houseTitle: computed(() => formatHouseTitle(house.value)), loadHouse }
}
