import { onOutdated } from '@/platform/pages'
import { settleArrived, type Arrival } from '@/services/sendOnce'
import { endDraft } from './useDraft'

/** A record whose sending seemed to fail may have arrived. If so, its draft is gone when the user opens the form or comes back to it. */
export function useArrival<Sent extends object, Row extends { id?: string }>(arrival: Arrival<Sent, Row>) {
  const look = () => settleArrived(arrival, endDraft)
  onOutdated(look)
  void look()
}
