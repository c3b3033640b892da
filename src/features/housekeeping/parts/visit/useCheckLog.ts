/*
 * Runs one kind of check-in for an order: it holds the form, sends the entries as a log and
 * publishes the saved log in `done`. The draft and the recovery after a lost answer share one
 * name, made of the dispatch and the kind, so each check-in of an order is kept apart.
 */
import { reactive, ref, watch } from 'vue'
import { useDraft } from '@/composables/useDraft'
import { useIsOnTop } from '@/composables/useIsOnTop'
import { useSend } from '@/composables/useSend'
import {
  addServiceOrderCheckLog, checkKinds, getWorkOrder, type CheckLog, type WorkOrder,
} from '@/features/housekeeping/api/workOrder'
import { toast } from '@/platform/dialogs'
import { formatDateTime } from '@/utils/dateTime'
import { asList } from '@/utils/shapes'

type Entries = Omit<CheckLog, 'orderId' | 'workOrderId' | 'checkInStatus' | 'recordTime' | 'urlImg'>

interface CheckIn {
  /** One of `checkKinds`. */
  checkInStatus: string
  /** Returns nothing if the worker has left something out. */
  getEntries: (tappedAt: number) => Promise<Entries | undefined>
  /** Rejects if the customer has changed the order. */
  check?: () => Promise<unknown>
}

export function useCheckLog(order: WorkOrder, { checkInStatus, getEntries, check }: CheckIn) {
  const { id: orderId, workOrderId, dispatchId } = order
  const name = `check:${dispatchId}:${checkInStatus}`
  const form = reactive({ urlImg: '', abnormalCause: '' })
  const draft = useDraft(name, form)
  const shown = ref(false)
  const isOnTop = useIsOnTop()
  const successText = checkInStatus === checkKinds.clockIn ? '打卡成功' : '完成签到成功'

  let stored: CheckLog[] = []
  const listStored = async () => (stored = asList<CheckLog>((await getWorkOrder(dispatchId)).checkLogList))
  const done = ref<CheckLog>()
  // A stored log of this kind takes precedence over the one just sent. `stored` stays empty until
  // `listStored` has run, so `done` otherwise becomes `sent`, or undefined when only the draft has
  // arrived.
  const showDone = (sent?: CheckLog) => void (done.value = stored.find(log => log.checkInStatus === checkInStatus) ?? sent)
  watch(draft.hasArrived, hasArrived => hasArrived && showDone())

  const send = useSend({
    async getEntries(tappedAt: number): Promise<CheckLog | undefined> {
      const entries = await getEntries(tappedAt)
      const recordTime = formatDateTime(tappedAt, 'YYYY-MM-DD HH:mm:ss')
      // Missing entries are passed on as undefined. `recordTime` comes from the tap, however long
      // `getEntries` takes, but `urlImg` is read afterwards, so it includes what was added
      // meanwhile.
      return entries && { ...entries, orderId, workOrderId, checkInStatus, recordTime, urlImg: form.urlImg }
    },
    check,
    send: addServiceOrderCheckLog,
    ifAnswerLost: {
      name, list: listStored, identifyBy: ['checkInStatus'], isUnique: true,
      filledByApp: ['recordTime', 'checkAddress', 'addressLongitude', 'addressLatitude', 'status', 'exceptionType'],
    },
    draft,
    onSaved(sent) {
      showDone(sent)
      // The worker may have closed the sheet or left the page while the pictures were uploading.
      if (!shown.value || !isOnTop()) toast(successText)
    },
  })

  return { name, form, shown, done, successText, send }
}
