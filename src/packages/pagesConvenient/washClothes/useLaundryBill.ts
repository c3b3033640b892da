/*
 * Works out a laundry order's price from the form and from what the community's laundry offers.
 * Calling load fills the service and its items; lines joins these with the chosen ones, and the
 * sums build on it, up to the order's total. As all of them are computed, they follow both the
 * form and a later load.
 */
import { computed, ref } from 'vue'
import { getLaundryCommunityService, type LaundryCommunityService, type LaundryFeeItem } from '@/api/laundry'
import { store } from '@/store'
import { sumMoney, toCents } from '@/utils/money'
import { asList } from '@/utils/shapes'

export interface ChosenItem { id: string, quantity: number }

/** What was chosen of what the laundry offers now, and what it comes to. */
export function useLaundryBill(form: { serviceType: string, chosen: ChosenItem[] }) {
  const service = ref<LaundryCommunityService>()
  const offered = ref<LaundryFeeItem[]>([])

  async function load() {
    if (!store.communityId) return
    try {
      service.value = await getLaundryCommunityService(store.communityId)
      offered.value = asList(service.value.feeScheme?.laundryFeeItems)
    } catch {
      offered.value = [] // told by the request
    }
  }

  // A chosen item that is no longer offered drops out of the lines and so out of the total.
  const lines = computed(() => form.chosen.flatMap((chosen) => {
    const item = offered.value.find(({ id }) => id === chosen.id)
    // An empty, zero or unreadable quantity counts as 1.
    const quantity = Number(chosen.quantity) || 1
    return item ? [{ chosen, item, quantity, subtotal: toCents(item.price) * quantity / 100 }] : []
  }))
  const clothingAmount = computed(() => sumMoney(lines.value.map(({ subtotal }) => subtotal)))
  const doorDeliveryFee = computed(() =>
    form.serviceType === 'door_delivery' ? sumMoney([service.value?.serviceConfig?.doorDeliveryFee]) : 0)
  const orderMoney = computed(() => sumMoney([clothingAmount.value, doorDeliveryFee.value]))

  return { load, offered, lines, clothingAmount, doorDeliveryFee, orderMoney }
}
