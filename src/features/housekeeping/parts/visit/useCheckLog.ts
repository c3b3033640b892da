import { reactive, ref } from 'vue'
import { runOnce } from '@/composables/runOnce'
import { useDraft } from '@/composables/useDraft'
import { addServiceOrderCheckLog, getWorkOrder, type CheckLog, type WorkOrder } from '@/features/housekeeping/api/workOrder'
import { useFailureReport } from '@/platform/pages'
import { sendOnce } from '@/services/sendOnce'
import { formatDateTime } from '@/utils/dateTime'
import { asList } from '@/utils/shapes'

type Entries = Omit<CheckLog, 'orderId' | 'workOrderId' | 'checkInStatus' | 'recordTime' | 'urlImg'>

/**
 * What a worker tells of a visit. Where there is no network it stays, also when the sheet is closed or the app ends, and
 * arrives once when it is sent again.
 */
export function useCheckLog(order: WorkOrder, checkInStatus: '1' | '3', entries: () => Entries | Promise<Entries> | undefined) {
  const { id: orderId, workOrderId, dispatchId } = order
  const name = `check:${dispatchId}:${checkInStatus}`
  const form = reactive({ urlImg: '', abnormalCause: '' })
  const draft = useDraft(name, form)
  const done = ref<CheckLog>()
  const reportFailure = useFailureReport()

  const send = runOnce(async () => {
    // Who is there in time isn't late because the line is slow.
    const recordTime = formatDateTime(undefined, 'YYYY-MM-DD HH:mm:ss')
    const told = await entries()
    if (!told) return
    const log: CheckLog = { orderId, workOrderId, checkInStatus, ...told, recordTime, urlImg: form.urlImg }
    let known: CheckLog[] = []
    const list = async () => (known = asList<CheckLog>((await getWorkOrder(dispatchId)).checkLogList))
    const stands = await sendOnce(log, addServiceOrderCheckLog, {
      name, list, by: ['checkInStatus'], single: true,
      byApp: ['recordTime', 'checkAddress', 'addressLongitude', 'addressLatitude', 'status', 'exceptionType'],
    })
    // The page below shows what has arrived; what is new stays here.
    if (!stands) return reportFailure()
    draft.forget()
    // One that had arrived before counts, with its time.
    done.value = known.find(earlier => earlier.checkInStatus === checkInStatus) ?? log
  })

  return { name, form, done, send }
}
