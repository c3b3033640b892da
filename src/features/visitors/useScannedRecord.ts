import { isRecordGone } from '@/api/request'
import { useLeave } from '@/composables/useLeave'
import { useLoader } from '@/composables/useLoader'
import { toast } from '@/platform/dialogs'
import { usePageQuery } from '@/platform/pages'

/**
 * What a code scanned at the gate stands for. Each reading counts as a visit, so it comes once. One that the service refuses
 * takes the user back to where they scanned it.
 */
export function useScannedRecord<Data>(read: (id: string) => Promise<Data>) {
  const { id } = usePageQuery<{ id?: string }>()
  const leave = useLeave()
  const { data, status, error, load } = useLoader(read, undefined, { once: true })

  async function show() {
    if (id) await load(id)
    if (data.value) return
    // A service that answers with nothing hasn't told why.
    if (!id || isRecordGone(error.value ?? {})) toast(error.value?.msg ?? '获取失败')
    await leave(500)
  }
  void show()
  return { record: data, status, show }
}
