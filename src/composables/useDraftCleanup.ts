import { onOutdated } from '@/platform/pages'
import { forgetArrived, type LostRecordSearch } from '@/services/sendOnce'
import { removeArrivedDraft } from './useDraft'

/** Deletes a draft if the server has received its record, although sending seemed to fail. */
export function useDraftCleanup<Sent extends object, Row extends { id?: string }>(search: LostRecordSearch<Sent, Row>) {
  const removeIfArrived = () => forgetArrived(search, removeArrivedDraft)
  // This calls the server only if it hasn't answered the record yet.
  onOutdated(removeIfArrived, () => true)
  void removeIfArrived()
}
