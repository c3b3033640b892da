/*
 * Tracks which of two entries, address or visit time, a form still lacks and which one is being
 * picked. A separate check empties a visit time that has passed, which makes it missing again if
 * both share the ref.
 */
import { computed, ref, type Ref } from 'vue'
import { quietly } from '@/api/failures'
import type { AppointmentTimeChoice } from '@/components/service/visit-times/VisitTimes.vue'
import { ensureLoaded, type LoadStatus } from '@/composables/useLoader'
import dayjs from '@/platform/dayjs'
import { toast } from '@/platform/dialogs'

export type Picking = 'address' | 'time' | undefined

export function checkVisitTime(visit: Ref<AppointmentTimeChoice | undefined>) {
  // The text is cut after the minutes, so at 09:00:30 a visit at 09:00 has already passed.
  if (!dayjs(visit.value?.appointmentTime?.slice(0, 16)).isBefore(dayjs())) return true
  visit.value = undefined
  toast('该时段已过，请重新选择上门时间')
  return false
}

export function useVisitPicking(
  serviceStatus: Ref<LoadStatus>, loadService: () => Promise<unknown>, [address, visit]: Readonly<Ref<object | undefined>>[],
) {
  const picking = ref<Picking>()
  const missing = computed(() => {
    // The address is asked for first, even when both are missing.
    if (address.value && visit.value) return
    return address.value ? { what: 'time', text: '选择上门时间' } as const : { what: 'address', text: '选择服务地址' } as const
  })

  async function pick(what: Picking) {
    // If the service can't be loaded, the user can choose any hour.
    if (what === 'time') await quietly(() => ensureLoaded({ status: serviceStatus, load: loadService }))
    picking.value = what
  }

  return { picking, pick, missing }
}
