import { computed } from 'vue'
import { useLoader } from '@/composables/useLoader'

/**
 * The few newest items of a community feature; "empty" lists stay so without a call.
 * Before the first answer there are no items either, but `isKnown` doesn't say so yet.
 */
export function useCommunityCard<Item>(ask: () => Promise<{ rows?: Item[] }> | undefined, { keepOnFailure = false } = {}) {
  const { data, status, load: loadData } = useLoader(async () => {
    try {
      return (await ask())?.rows ?? []
    } catch (error) {
      if (keepOnFailure) throw error
      return []
    }
  })

  void loadData()
  return { items: computed(() => data.value ?? []), isKnown: computed(() => Boolean(data.value)), status, loadData }
}
