import { computed, ref, type Ref } from 'vue'
import { quietly } from '@/api/request'
import { untilReady, type LoadStatus } from '@/composables/useLoader'

/** What of a visit is being chosen. */
export type Picking = 'address' | 'time' | undefined

/**
 * Opens the choice of the time once the service has told whether its visits are limited. Where it doesn't, any hour can be
 * wished for: it judges the booking itself.
 */
export function useVisitPicking(
  serviceStatus: Ref<LoadStatus>, loadService: () => Promise<unknown>, [address, visit]: Readonly<Ref<object | undefined>>[],
) {
  const picking = ref<Picking>()
  /** What is still to be chosen; the page's button says so, and opens it. */
  const missing = computed(() => {
    if (address.value && visit.value) return
    return address.value ? { what: 'time', text: '选择上门时间' } as const : { what: 'address', text: '选择服务地址' } as const
  })

  async function pick(what: Picking) {
    if (what === 'time') await quietly(() => untilReady({ status: serviceStatus, load: loadService }))
    picking.value = what
  }

  return { picking, pick, missing }
}
