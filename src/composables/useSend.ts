import { isUnanswered, leaveFailureToCaller, type ApiError } from '@/api/request'
import { createUserCheck } from '@/api/token'
import { modal, showLoading, toast, type ModalOptions, type ToastOptions } from '@/platform/dialogs'
import { useFailureReport } from '@/platform/pages'
import { createDecider, sendUntilAnswered } from '@/services/sendChange'
import { sendOnce, type Arrival } from '@/services/sendOnce'
import { runOnce } from './runOnce'
import { useArrival } from './useArrival'
import type { useDraft } from './useDraft'
import { useLeave } from './useLeave'

/** If the answer gets lost, this says how the app finds out whether the service has saved the change. */
export type Stands<Sent extends object, Row extends { id?: string }> =
  /** Sending it twice does no harm, so the app repeats it until an answer comes. */
  | 'again'
  /** Sending it twice would do harm. This function reads the record, and returns whether the change is in it. */
  | ((sent: Sent) => Promise<boolean>)
  /** It is a new record: the app looks for it in the user's own list. */
  | Arrival<Sent, Row>

export interface Sending<Given extends unknown[], Sent extends object, Row extends { id?: string }, Checked = void> {
  /** Returns what is to be sent. If something is missing, it shows that to the user and returns nothing. */
  record: (...given: Given) => Sent | undefined | void | Promise<Sent | undefined | void>
  /** The question that the user confirms before anything is sent. */
  ask?: (sent: Sent) => string | ModalOptions | undefined
  /** Rejects if the user hasn't seen the latest record, as `check` of `useDecision` does. */
  check?: (sending?: Sent) => Promise<Checked>
  /** Sends it; `checked` is what `check` has returned. False means that nothing was sent after all. */
  send: (sent: Sent, checked: Checked) => Promise<unknown>
  stands: Stands<Sent, Row>
  /** Only for 'again': returns whether the service has refused this try because an earlier one has arrived. */
  isDone?: (refusal: ApiError, sent: Sent) => unknown
  /** The loading indicator says this while it is being sent. */
  loading?: string
  /** Keeps what was typed until the service has saved it. */
  draft?: Pick<ReturnType<typeof useDraft>, 'key' | 'send' | 'takeBack' | 'forget'>
  /** The user reads this once the service has saved it. Leave it out where the page shows the change anyway. */
  done?: string | ToastOptions
  /** Runs once the service has saved it: closes a sheet, loads a list again. */
  after?: (sent: Sent) => unknown
  /** Runs after each try, also after a failure: others may have changed what the page shows. */
  always?: () => unknown
  /** Leaves the page afterwards. */
  leave?: () => Promise<unknown>
  /** The page leaves after this many ms, so that the user can read `done`. */
  pause?: number
}

/**
 * The one way to send something. A caller says what it sends, and in `stands` how the app finds out whether the service has saved it.
 * The rest always happens in the same order: the question to the user, the search for an earlier try whose answer got lost, the check
 * whether others have changed the record, the sending, the message to the user, the end of the draft, and the next page.
 */
export function useSend<Given extends unknown[], Sent extends object, Row extends { id?: string }, Checked = void>({
  record, ask, check, send, stands, isDone, loading, draft, done, after, always, leave: go, pause,
}: Sending<Given, Sent, Row, Checked>) {
  const reportFailure = useFailureReport()
  const leave = go && useLeave(go)
  const decide = typeof stands === 'function' ? createDecider(stands) : undefined
  if (draft && typeof stands === 'object') useArrival({ ...stands, draft })

  /** If the check fails, nothing was sent. The code NOT_SENT says so, and the app doesn't search for the record later. */
  const checkRecord = (sent: Sent) => Promise.resolve(check?.(stands === 'again' ? sent : undefined)).catch((error: ApiError) => {
    if (error.code === 'REQUEST_FAIL') error.code = 'NOT_SENT'
    throw error
  }) as Promise<Checked>

  async function sendNow(sent: Sent) {
    const checked = await checkRecord(sent)
    draft?.send()
    try {
      const answer = await leaveFailureToCaller(() => send(sent, checked))
      if (answer === false) draft?.takeBack()
      return answer
    } catch (error) {
      if (!isUnanswered(error)) draft?.takeBack()
      throw error
    }
  }

  function sendAndVerify(sent: Sent) {
    if (decide) return decide(sent, () => sendNow(sent))
    if (typeof stands !== 'object') return sendUntilAnswered(() => sendNow(sent), refusal => isDone?.(refusal, sent))
    return sendOnce(sent, sendNow, { ...stands, draft })
  }

  return runOnce(async (...given: Given) => {
    const isSameUser = createUserCheck()
    const sent = await record(...given)
    if (!sent || !isSameUser()) return
    const question = ask?.(sent)
    if (question) {
      const { confirm } = await modal({ title: '提示', ...typeof question === 'string' ? { text: question } : question })
      if (!confirm || !isSameUser()) return
    }
    const hideLoading = loading ? showLoading(loading) : () => {}
    const answer = await sendAndVerify(sent).finally(() => {
      hideLoading()
      void always?.()
    })
    if (answer === false) return reportFailure()
    draft?.forget()
    if (done) toast(done)
    await after?.(sent)
    await leave?.(pause)
  })
}
