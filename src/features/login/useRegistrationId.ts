import { onMounted, ref } from 'vue'

/** Returns the id under which the push service knows this phone. The id is empty until the push service has sent it. */
export function useRegistrationId() {
  const cid = ref('')
  onMounted(async () => {
    const { pushService } = await import('@/services/push/pushService')
    cid.value = await pushService.getRegistrationID().catch(() => '')
  })
  return cid
}
