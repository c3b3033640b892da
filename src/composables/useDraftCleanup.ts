import { onOutdated } from '@/platform/pages'
import type { LostRecordSearch } from '@/services/lostRecord'
import { forgetArrived } from '@/services/sendOnce'
import { removeArrivedDraft } from './useDraft'

/** Deletes a draft if the server has received its record, although sending seemed to fail. */
export function useDraftCleanup<Sent extends object, Row extends { id?: string }>(search: LostRecordSearch<Sent, Row>) {
  const removeIfArrived = () => forgetArrived(search, removeArrivedDraft)
  // While no record waits for an answer, this makes no call.
  onOutdated(removeIfArrived, () => true)
  void removeIfArrived()
}
