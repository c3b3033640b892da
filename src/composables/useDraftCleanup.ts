import { onOutdated } from '@/platform/pages'
import { forgetArrived, type LostRecordSearch } from '@/services/sendOnce'
import { removeArrivedDraft } from './useDraft'

/**
 * Deletes the draft of a record that has arrived at the server, although sending it seemed to fail. The app looks for the record when the
 * user opens the form, and when they return to it.
 */
export function useDraftCleanup<Sent extends object, Row extends { id?: string }>(search: LostRecordSearch<Sent, Row>) {
  const removeIfArrived = () => forgetArrived(search, removeArrivedDraft)
  onOutdated(removeIfArrived)
  void removeIfArrived()
}
