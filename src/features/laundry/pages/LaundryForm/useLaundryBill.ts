/*
 * Works out the bill while the user fills in the laundry form. It joins the chosen items with the
 * community's offers, and the sums follow each change, provided that `form` is reactive.
 */
import { computed } from 'vue'
import { useLoader } from '@/composables/useLoader'
import { getLaundryCommunityService, type LaundryFeeItem } from '@/features/laundry/api/laundry'
import { store } from '@/store'
import { sumMoney, toCents } from '@/utils/money'
import { asList } from '@/utils/shapes'

export interface ChosenItem { id: string, quantity: number }

export function useLaundryBill(form: { serviceType: string, chosen: ChosenItem[] }) {
  const offers = useLoader(async () => store.communityId ? getLaundryCommunityService(store.communityId) : undefined)
  const { data: service } = offers
  const offered = computed(() => asList<LaundryFeeItem>(service.value?.feeScheme?.laundryFeeItems))

  const lines = computed(() => form.chosen.flatMap((chosen) => {
    const item = offered.value.find(({ id }) => id === chosen.id)
    // An empty, unreadable or zero quantity counts as 1.
    const quantity = Number(chosen.quantity) || 1
    // A chosen item that isn't on offer drops out. Whole cents avoid rounding errors: a price of
    // 0.1 and a quantity of 3 give 10 * 3 / 100 = 0.3.
    return item ? [{ chosen, item, quantity, subtotal: toCents(item.price) * quantity / 100 }] : []
  }))
  const clothingAmount = computed(() => sumMoney(lines.value.map(({ subtotal }) => subtotal)))
  const doorDeliveryFee = computed(() =>
    form.serviceType === 'door_delivery' ? sumMoney([service.value?.serviceConfig?.doorDeliveryFee]) : 0)
  const orderMoney = computed(() => sumMoney([clothingAmount.value, doorDeliveryFee.value]))

  return { offers, offered, lines, clothingAmount, doorDeliveryFee, orderMoney }
}
