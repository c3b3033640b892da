import { shallowRef } from 'vue'
import { onPageShow } from '@/platform/pages'

/** The few newest items of a community feature: asked for on every show of the page; "empty" lists stay so without a call. */
export function useCommunityCard<Item>(ask: () => Promise<{ rows?: Item[] }> | undefined, { keepOnFailure = false } = {}) {
  const items = shallowRef<Item[]>([])
  let latest = 0

  async function loadData() {
    const run = ++latest
    try {
      const answer = await ask()
      if (run === latest) items.value = answer?.rows ?? []
    } catch {
      if (run === latest && !keepOnFailure) items.value = []
    }
  }

  onPageShow(loadData)
  return { items, loadData }
}
