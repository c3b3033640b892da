/*
 * Loads the items of a card, with an empty list if there is nothing to ask for or, unless
 * keepOnFailure is set, if loading fails; isKnown tells "none" from "not loaded yet".
 */
import { computed } from 'vue'
import { useLoader } from '@/composables/useLoader'

export function useCommunityCard<Item>(listItems: () => Promise<{ rows?: Item[] }> | undefined, { keepOnFailure = false } = {}) {
  const { data, status, load: loadData } = useLoader(async () => {
    try {
      return (await listItems())?.rows ?? []
    } catch (error) {
      if (keepOnFailure) throw error
      return []
    }
  })

  return { items: computed(() => data.value ?? []), isKnown: computed(() => Boolean(data.value)), status, loadData }
}
