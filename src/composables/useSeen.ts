import { watch } from 'vue'
import { useIsSeen } from '@/platform/pages'
import { settleSeen } from '@/services/sendOnce'
import { endDraft } from './useDraft'

/**
 * What the user has seen on a list has arrived. What stands there behind the form that sends it hasn't been seen. Only what is
 * listed tells, not the clock that goes on meanwhile.
 */
export function useSeen<Row extends object>(listed: () => Row[] | undefined, idOf?: (row: Row) => string | undefined) {
  const isSeen = useIsSeen()
  watch(() => isSeen() ? [...listed() ?? []] : [], rows => settleSeen(rows, idOf).forEach(endDraft), { immediate: true, flush: 'sync' })
}
