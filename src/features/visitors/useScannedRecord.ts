import { isRecordGone } from '@/api/failures'
import { useLeave } from '@/composables/useLeave'
import { useLoader } from '@/composables/useLoader'
import { toast } from '@/platform/dialogs'
import { usePageQuery } from '@/platform/pages'

/** Loads the record of a scanned code exactly one time, because the server counts each loading as a visit. */
export function useScannedRecord<Data>(getRecord: (id: string) => Promise<Data>) {
  const { id } = usePageQuery<{ id?: string }>()
  const leave = useLeave()
  const { data, status, error, load } = useLoader(getRecord, { loadOnce: true, loadLater: true })

  async function loadOrLeave() {
    if (id) await load(id)
    if (data.value) return
    // `request` has already shown a message for all other failures.
    if (!id || isRecordGone(error.value ?? {})) toast(error.value?.msg ?? '获取失败')
    await leave(500)
  }
  void loadOrLeave()
  return { record: data, status, loadOrLeave }
}
