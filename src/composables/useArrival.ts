import { onOutdated } from '@/platform/pages'
import { settleArrived, type Arrival } from '@/services/sendOnce'
import { endDraft } from './useDraft'

/**
 * Deletes the draft of a record that has arrived at the service, although sending it seemed to fail. The app checks this when the user
 * opens the form, and when they return to it.
 */
export function useArrival<Sent extends object, Row extends { id?: string }>(arrival: Arrival<Sent, Row>) {
  const look = () => settleArrived(arrival, endDraft)
  onOutdated(look)
  void look()
}
