import { computed } from 'vue'
import { useLoader } from '@/composables/useLoader'

/**
 * Loads the few items that a card about the community shows. If `listItems` returns undefined, or if loading fails, there are no items.
 * With `keepOnFailure`, the earlier items stay after a failure.
 */
export function useCommunityCard<Item>(listItems: () => Promise<{ rows?: Item[] }> | undefined, { keepOnFailure = false } = {}) {
  const { data, status, load: loadData } = useLoader(async () => {
    try {
      return (await listItems())?.rows ?? []
    } catch (error) {
      if (keepOnFailure) throw error
      return []
    }
  })

  void loadData()
  return { items: computed(() => data.value ?? []), isKnown: computed(() => Boolean(data.value)), status, loadData }
}
