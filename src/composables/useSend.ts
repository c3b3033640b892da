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

/** Says how the app sees that something stands with the service though the answer got lost. */
export type Stands<Sent extends object, Row extends { id?: string }> =
  /** It means the same however often it arrives, so the app repeats it until it is answered. */
  | 'again'
  /** It counts each time, or decides something: its record tells whether it stands. */
  | ((sent: Sent) => Promise<boolean>)
  /** It is a new record: the user's own list tells. */
  | Arrival<Sent, Row>

export interface Sending<Given extends unknown[], Sent extends object, Row extends { id?: string }, Checked = void> {
  /** Returns what is to be sent, or nothing if something is missing, which the user knows by then. */
  record: (...given: Given) => Sent | undefined | void | Promise<Sent | undefined | void>
  /** The question that the user confirms before anything goes out. */
  ask?: (sent: Sent) => string | ModalOptions | undefined
  /** Rejects if the user hasn't seen the record as it stands now, as `check` of `useDecision` does. */
  check?: (sending?: Sent) => Promise<Checked>
  /** Sends it; `checked` is what `check` has answered. An answer of false means that it wasn't wanted after all. */
  send: (sent: Sent, checked: Checked) => Promise<unknown>
  stands: Stands<Sent, Row>
  /** For 'again': whether the refusal of a further try only says that an earlier one has arrived. */
  isDone?: (refusal: ApiError, sent: Sent) => unknown
  /** The loading indicator says this while it is being sent. */
  loading?: string
  /** Keeps what was typed until it stands. */
  draft?: Pick<ReturnType<typeof useDraft>, 'key' | 'send' | 'takeBack' | 'forget'>
  /** The user reads this once it stands. Leave it out where the page shows as much. */
  done?: string | ToastOptions
  /** Runs once it stands: closes a sheet, loads a list again. */
  after?: (sent: Sent) => unknown
  /** Runs after the sending, however it went: after a failure too the page may show something that others have changed. */
  always?: () => unknown
  /** Where the page leads then. */
  leave?: () => Promise<unknown>
  /** So many ms the user has to read `done` before the page leaves. */
  pause?: number
}

/**
 * The one way to send something. A caller says what it sends, and how one sees that it stands. The rest always happens in the same
 * order: the question, a look at an earlier try without an answer, a look whether others have changed the record, the sending, the
 * search for a lost answer, one word to the user, the end of the draft, and the way on.
 */
export function useSend<Given extends unknown[], Sent extends object, Row extends { id?: string }, Checked = void>({
  record, ask, check, send, stands, isDone, loading, draft, done, after, always, leave: go, pause,
}: Sending<Given, Sent, Row, Checked>) {
  const reportFailure = useFailureReport()
  const leave = go && useLeave(go)
  const decide = typeof stands === 'function' ? createDecider(stands) : undefined
  if (draft && typeof stands === 'object') useArrival({ ...stands, draft })

  /** What couldn't be read hasn't been sent either: nobody has to look for it. */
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

  function bring(sent: Sent) {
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
    const stands = await bring(sent).finally(() => {
      hideLoading()
      void always?.()
    })
    if (stands === false) return reportFailure()
    draft?.forget()
    if (done) toast(done)
    await after?.(sent)
    await leave?.(pause)
  })
}
