import { onOutdated } from '@/platform/pages'
import { settleArrived, type Arrival } from '@/services/sendOnce'
import { endDraft } from './useDraft'

/** What seemed to have failed may have arrived: whoever opens its form, or comes back to it, finds it empty then. */
export function useArrival<Sent extends object, Row extends { id?: string }>(arrival: Arrival<Sent, Row>) {
  const look = () => settleArrived(arrival, endDraft)
  onOutdated(look)
  void look()
}
