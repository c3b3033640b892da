import { computed, ref, type Ref } from 'vue'
import { quietly } from '@/api/request'
import type { AppointmentTimeChoice } from '@/components/service/visit-times/VisitTimes.vue'
import { untilReady, type LoadStatus } from '@/composables/useLoader'
import dayjs from '@/platform/dayjs'
import { toast } from '@/platform/dialogs'

/** What of a visit is being chosen. */
export type Picking = 'address' | 'time' | undefined

/** Whether the hour is still to come. One that has passed while the page lay open has to be chosen anew. */
export function isAhead(visit: Ref<AppointmentTimeChoice | undefined>) {
  if (!dayjs(visit.value?.appointmentTime?.slice(0, 16)).isBefore(dayjs())) return true
  visit.value = undefined
  toast('该时段已过，请重新选择上门时间')
  return false
}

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
