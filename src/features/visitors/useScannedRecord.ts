import { ref, shallowRef } from 'vue'
import { isRecordGone, type ApiError } from '@/api/failures'
import { useLeave } from '@/composables/useLeave'
import type { LoadStatus } from '@/composables/useLoader'
import { toast } from '@/platform/dialogs'
import { usePageQuery } from '@/platform/pages'

/**
 * Loads the record of a scanned code exactly one time, because the server counts each loading as a visit. `useLoader` would load it again
 * when the network is back or the phone is unlocked.
 */
export function useScannedRecord<Data>(getRecord: (id: string) => Promise<Data>) {
  const { id = '' } = usePageQuery<{ id?: string }>()
  const leave = useLeave()
  const record = shallowRef<Data>()
  const status = ref<LoadStatus>('loading')

  async function loadOrLeave() {
    status.value = 'loading'
    try {
      record.value = await getRecord(id)
    } catch (error) {
      status.value = 'failed'
      // `request` has already shown a message for all other failures.
      if (isRecordGone(error as ApiError)) toast((error as ApiError).msg)
      await leave(500)
    }
  }
  void loadOrLeave()
  return { record, status, loadOrLeave }
}
