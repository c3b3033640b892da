import { onMounted, ref } from 'vue'

/** The id under which the phone gets notifications; every sign-in sends what is known by then. */
export function useRegistrationId() {
  const cid = ref('')
  onMounted(async () => {
    const { pushService } = await import('@/services/push/pushService')
    cid.value = await pushService.getRegistrationID().catch(() => '')
  })
  return cid
}
