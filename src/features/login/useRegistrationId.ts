import { onMounted, ref } from 'vue'

/** The id is empty until the push service has sent it. */
export function useRegistrationId() {
  const cid = ref('')
  onMounted(async () => {
    const { pushService } = await import('@/services/push/pushService')
    cid.value = await pushService.getRegistrationID().catch(() => '')
  })
  return cid
}
