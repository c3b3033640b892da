import { watch } from 'vue'
import { hideFailure, isRecordGone } from '@/api/failures'
import { useLoader } from './useLoader'

/** Until the server answers, the page shows `preview`, such as the record from `useListedRecord`. */
export function useRecord<Shown>(fetchRecord: () => Promise<Shown>, options: { preview?: Shown, loadOnce?: boolean } = {}) {
  const loader = useLoader(fetchRecord, options)
  const { data, status, error } = loader
  watch(error, (reason) => {
    if (!reason) return
    if (isRecordGone(reason)) {
      data.value = undefined
      status.value = 'gone'
      hideFailure(reason) // because the page shows the reason
    } else if (status.value === 'gone') status.value = 'failed'
  }, { flush: 'sync', immediate: true })
  return loader
}
