import { ref, type Ref } from 'vue'
import type { LoadStatus } from '@/composables/useLoader'
import { hideLoading, showLoading } from '@/platform/dialogs'

/** What of a visit is being chosen. */
export type Picking = 'address' | 'time' | undefined

/** Opens the choice of the time once the service has told which visits it has left. */
export function useVisitPicking(serviceStatus: Ref<LoadStatus>, loadService: () => Promise<unknown>) {
  const picking = ref<Picking>()

  async function pick(what: Picking) {
    if (what === 'time' && serviceStatus.value !== 'ready') {
      showLoading()
      await loadService()
      hideLoading()
      if (serviceStatus.value === 'failed') return
    }
    picking.value = what
  }

  return { picking, pick }
}
