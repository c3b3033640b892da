import { isUnanswered, leaveFailureToCaller, type ApiError } from '@/api/request'
import { createUserCheck } from '@/api/token'
import { modal, showLoading, toast, type ModalOptions, type ToastOptions } from '@/platform/dialogs'
import { useFailureReport } from '@/platform/pages'
import { createCheckedSender, sendUntilAnswered } from '@/services/sendChange'
import { sendOnce, type LostRecordSearch } from '@/services/sendOnce'
import { runOnce } from './runOnce'
import { useDraftCleanup } from './useDraftCleanup'
import type { useDraft } from './useDraft'
import { useLeave } from './useLeave'

/** Says how the app finds out whether a change was saved, if the server's answer gets lost. */
export type IfAnswerLost<Sent extends object, Row extends { id?: string }> =
  /** The change can be sent twice without harm. So the app sends it again until an answer comes. */
  | 'sendAgain'
  /** Returns whether the record on the server contains the change, because the change must not be sent twice. */
  | ((sent: Sent) => Promise<boolean>)
  /** The change makes a new record. The app looks for it in the user's own list. */
  | LostRecordSearch<Sent, Row>

export interface Sending<Given extends unknown[], Sent extends object, Row extends { id?: string }, Checked = void> {
  /** Returns the entries to send. If one is missing, this function tells the user and returns nothing. */
  getEntries: (...given: Given) => Sent | undefined | void | Promise<Sent | undefined | void>
  /** The question that the user confirms before anything is sent. */
  question?: (sent: Sent) => string | ModalOptions | undefined
  /** Rejects if the record has changed since the user saw it. `useDecision` returns such a function. */
  check?: (sending?: Sent) => Promise<Checked>
  /** Sends the entries. `checked` is the result of `check`. If this returns false, nothing was sent. */
  send: (sent: Sent, checked: Checked) => Promise<unknown>
  ifAnswerLost: IfAnswerLost<Sent, Row>
  /** Returns whether the server refuses a repeated call because the first call was saved. Only 'sendAgain' uses this. */
  isAlreadyDone?: (refusal: ApiError, sent: Sent) => unknown
  /** The text of the loading indicator. */
  loading?: string
  /** The draft of the form. It is deleted once the server has saved the entries. */
  draft?: Pick<ReturnType<typeof useDraft>, 'key' | 'markSent' | 'markNotSent' | 'finish'>
  /** The message after the server has saved the change. Leave it out if the page shows the change anyway. */
  successToast?: string | ToastOptions
  /** Runs after the server has saved the change, for example to close a sheet or to load a list again. */
  onSaved?: (sent: Sent) => unknown
  /** Runs after the sending, also if it has failed: other users may have changed the record. */
  afterSending?: () => unknown
  /** Leaves the page after the change was saved. */
  leave?: () => Promise<unknown>
  /** The time in ms before the page closes, so that the user can read `successToast`. */
  leaveDelay?: number
}

/** Sends a change that must not get lost. `ifAnswerLost` says how the app finds out whether the server has saved the change. */
export function useSend<Given extends unknown[], Sent extends object, Row extends { id?: string }, Checked = void>({
  getEntries, question, check, send, ifAnswerLost, isAlreadyDone, loading, draft, successToast, onSaved, afterSending,
  leave: go, leaveDelay,
}: Sending<Given, Sent, Row, Checked>) {
  const reportFailure = useFailureReport()
  const leave = go && useLeave(go)
  const sendChecked = typeof ifAnswerLost === 'function' ? createCheckedSender(ifAnswerLost) : undefined
  if (draft && typeof ifAnswerLost === 'object') useDraftCleanup({ ...ifAnswerLost, draft })

  /** With 'sendAgain', `check` gets the change, because an earlier try may already have saved this change in the record. */
  const checkRecord = (sent: Sent) => Promise.resolve(check?.(ifAnswerLost === 'sendAgain' ? sent : undefined)).catch((error: ApiError) => {
    // The change itself wasn't sent, so the app needn't look for it on the server.
    if (error.code === 'REQUEST_FAIL') error.code = 'NOT_SENT'
    throw error
  }) as Promise<Checked>

  async function sendNow(sent: Sent) {
    const checked = await checkRecord(sent)
    draft?.markSent()
    try {
      const answer = await leaveFailureToCaller(() => send(sent, checked))
      if (answer === false) draft?.markNotSent()
      return answer
    } catch (error) {
      if (!isUnanswered(error)) draft?.markNotSent()
      throw error
    }
  }

  function sendAndVerify(sent: Sent) {
    if (sendChecked) return sendChecked(sent, () => sendNow(sent))
    if (typeof ifAnswerLost !== 'object') return sendUntilAnswered(() => sendNow(sent), refusal => isAlreadyDone?.(refusal, sent))
    return sendOnce(sent, sendNow, { ...ifAnswerLost, draft })
  }

  return runOnce(async (...given: Given) => {
    const isSameUser = createUserCheck()
    const sent = await getEntries(...given)
    if (!sent || !isSameUser()) return
    const text = question?.(sent)
    if (text) {
      const { confirm } = await modal({ title: '提示', ...typeof text === 'string' ? { text } : text })
      if (!confirm || !isSameUser()) return
    }
    const hideLoading = loading ? showLoading(loading) : () => {}
    const answer = await sendAndVerify(sent).finally(() => {
      hideLoading()
      void afterSending?.()
    })
    if (answer === false) return reportFailure()
    draft?.finish()
    if (successToast) toast(successToast)
    await onSaved?.(sent)
    await leave?.(leaveDelay)
  })
}
