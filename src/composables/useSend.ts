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

/** Says how the app finds out whether a change was saved, if the service's answer gets lost. */
export type Stands<Sent extends object, Row extends { id?: string }> =
  /** The change can be sent twice without harm. So the app sends it again until an answer comes. */
  | 'again'
  /** The change must not be sent twice. This function loads the record and returns whether the change is in it. */
  | ((sent: Sent) => Promise<boolean>)
  /** The change makes a new record. The app looks for it in the user's own list. */
  | Arrival<Sent, Row>

export interface Sending<Given extends unknown[], Sent extends object, Row extends { id?: string }, Checked = void> {
  /** Returns the entries to send. If one is missing, this function tells the user and returns nothing. */
  record: (...given: Given) => Sent | undefined | void | Promise<Sent | undefined | void>
  /** The question that the user confirms before anything is sent. */
  ask?: (sent: Sent) => string | ModalOptions | undefined
  /** Rejects if the record has changed since the user saw it. `useDecision` has such a function. */
  check?: (sending?: Sent) => Promise<Checked>
  /** Sends the entries. `checked` is the result of `check`. If this returns false, nothing was sent. */
  send: (sent: Sent, checked: Checked) => Promise<unknown>
  stands: Stands<Sent, Row>
  /** Only for 'again'. The service may refuse a repeated call because it has saved the first one. Then this returns true. */
  isDone?: (refusal: ApiError, sent: Sent) => unknown
  /** The text of the loading indicator. */
  loading?: string
  /** The draft of the form. It is deleted once the service has saved the entries. */
  draft?: Pick<ReturnType<typeof useDraft>, 'key' | 'send' | 'takeBack' | 'forget'>
  /** The message after the service has saved the change. Leave it out if the page shows the change anyway. */
  done?: string | ToastOptions
  /** Runs after the service has saved the change, for example to close a sheet or to load a list again. */
  after?: (sent: Sent) => unknown
  /** Runs after each try, even after a failure, since other users may have changed the record. */
  always?: () => unknown
  /** Leaves the page after the change was saved. */
  leave?: () => Promise<unknown>
  /** The time in ms before the page closes, so that the user can read `done`. */
  pause?: number
}

/**
 * Sends a change to the service. All changes that must not get lost go this way. The caller says what to send, and in `stands` how the app
 * finds out whether it was saved. The steps are always the same: ask the user, look for an earlier try whose answer got lost, check if
 * others have changed the record, send, tell the user, delete the draft, and leave the page.
 */
export function useSend<Given extends unknown[], Sent extends object, Row extends { id?: string }, Checked = void>({
  record, ask, check, send, stands, isDone, loading, draft, done, after, always, leave: go, pause,
}: Sending<Given, Sent, Row, Checked>) {
  const reportFailure = useFailureReport()
  const leave = go && useLeave(go)
  const decide = typeof stands === 'function' ? createDecider(stands) : undefined
  if (draft && typeof stands === 'object') useArrival({ ...stands, draft })

  /** Runs `check`. If its call fails, nothing was sent yet. The code NOT_SENT says so, and the app doesn't look for the change later. */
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
