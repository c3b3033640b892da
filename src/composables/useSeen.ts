import { watchEffect } from 'vue'
import { useIsSeen } from '@/platform/pages'
import { settleSeen } from '@/services/sendOnce'
import { endDraft } from './useDraft'

/** What the user has seen on a list has arrived. What stands there behind the form that sends it hasn't been seen. */
export function useSeen<Row extends object>(listed: () => Row[] | undefined, idOf?: (row: Row) => string | undefined) {
  const isSeen = useIsSeen()
  watchEffect(() => {
    if (isSeen()) settleSeen(listed() ?? [], idOf).forEach(endDraft)
  }, { flush: 'sync' })
}
