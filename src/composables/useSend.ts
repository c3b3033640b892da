import { failureKinds, isUnanswered, type ApiError } from '@/api/failures'
import { startWithChange } from '@/api/request'
import { createUserCheck } from '@/api/token'
import { type ModalOptions, pageDialogs, toast, type ToastOptions } from '@/platform/dialogs'
import { findPage, useFailureReport } from '@/platform/pages'
import type { LostRecordSearch } from '@/services/lostRecord'
import { createCheckedSender, sendUntilAnswered } from '@/services/sendChange'
import { sendOnce } from '@/services/sendOnce'
import { isSameValue } from '@/utils/sameValue'
import { runOnce } from './runOnce'
import { useDraftCleanup } from './useDraftCleanup'
import type { useDraft } from './useDraft'
import { useLeave } from './useLeave'

export type IfAnswerLost<Sent extends object, Row extends { id?: string }> =
  /** The change can be sent twice without harm. */
  | 'sendAgain'
  /** Returns true if the server has already saved the change, so that it isn't sent twice. */
  | ((sent: Sent) => Promise<boolean>)
  | LostRecordSearch<Sent, Row>

export interface Sending<Given extends unknown[], Sent extends object, Row extends { id?: string }, Checked = void> {
  /** If an entry is missing, this function tells the user and returns nothing. */
  getEntries: (...given: Given) => Sent | undefined | void | Promise<Sent | undefined | void>
  question?: (sent: Sent) => string | ModalOptions | undefined
  /** Loads what `send` needs. Rejects if the record has changed since the user saw it, for example by `refuseChange`. */
  check?: (sending?: Sent) => Promise<Checked>
  /** Sends the change. It can't load anything first. Return false if nothing was sent. */
  send: (sent: Sent, checked: Checked) => Promise<unknown>
  ifAnswerLost: IfAnswerLost<Sent, Row>
  /** True for sign-ups that the server accepts only once. After the refusal of a proxy, the user can soon try again to get a place. */
  isAcceptedOnce?: boolean
  /**
   * Returns whether the server has already saved the change. This runs before another try, because `check` could take the user's own
   * change for somebody else's. Only 'sendAgain' uses this.
   */
  isSaved?: (sent: Sent) => Promise<boolean>
  /** Returns whether the server refuses a repeated call because the first call was saved. Only 'sendAgain' uses this. */
  isAlreadyDone?: (refusal: ApiError, sent: Sent) => unknown
  loading?: string
  draft?: Pick<ReturnType<typeof useDraft>, 'key' | 'markSent' | 'markNotSent' | 'finish'>
  successToast?: string | ToastOptions
  onSaved?: (sent: Sent) => unknown
  /** Runs even if the sending has failed. */
  afterSending?: () => unknown
  leave?: () => Promise<unknown>
  /** The time in ms before the page closes. */
  leaveDelay?: number
}

/**
 * Returns a function that sends a change. It asks the user, checks the record, sends the change, shows a message and leaves the page.
 * If the answer gets lost, `ifAnswerLost` says how the app finds out whether the change was saved.
 * If nothing was sent, the function returns false.
 */
export function useSend<Given extends unknown[], Sent extends object, Row extends { id?: string }, Checked = void>({
  getEntries, question, check, send, ifAnswerLost, isAcceptedOnce, isSaved, isAlreadyDone, loading, draft, successToast, onSaved,
  afterSending, leave: go, leaveDelay,
}: Sending<Given, Sent, Row, Checked>) {
  const page = findPage()
  const { modal, showLoading } = pageDialogs(page)
  const reportFailure = useFailureReport()
  const leave = go && useLeave(go)
  const sendChecked = typeof ifAnswerLost === 'function' ? createCheckedSender(ifAnswerLost, isAcceptedOnce) : undefined
  if (draft && typeof ifAnswerLost === 'object') useDraftCleanup({ ...ifAnswerLost, draft })

  /** What an earlier try has sent without getting an answer. The server may have saved it. */
  let unanswered: Sent | undefined

  const checkRecord = (sent: Sent) => Promise.resolve(check?.(ifAnswerLost === 'sendAgain' ? sent : undefined)).catch((error: ApiError) => {
    // If the first check fails, the change hasn't been sent, so the app needn't look for it on the server.
    if (error.code === failureKinds.unanswered && !unanswered) error.code = failureKinds.notSent
    throw error
  }) as Promise<Checked>

  async function sendNow(sent: Sent) {
    if (unanswered && ifAnswerLost === 'sendAgain' && await isSaved?.(sent)) return
    const checked = await checkRecord(sent)
    draft?.markSent()
    try {
      const answer = await startWithChange(() => send(sent, checked))
      unanswered = undefined
      if (answer === false) draft?.markNotSent()
      return answer
    } catch (error) {
      if (isUnanswered(error)) unanswered = sent
      else draft?.markNotSent()
      throw error
    }
  }

  function sendAndVerify(sent: Sent) {
    if (sendChecked) return sendChecked(sent, () => sendNow(sent))
    if (typeof ifAnswerLost === 'object') return sendOnce(sent, sendNow, { ...ifAnswerLost, draft, isAcceptedOnce }, page)
    return sendUntilAnswered(() => sendNow(sent), refusal =>
      unanswered && isSameValue(unanswered, sent) && isAlreadyDone?.(refusal, sent))
  }

  return runOnce(async (...given: Given) => {
    const isSameUser = createUserCheck()
    const sent = await getEntries(...given)
    if (!sent || !isSameUser()) return false
    const text = question?.(sent)
    if (text) {
      const { confirm } = await modal({ title: '提示', ...typeof text === 'string' ? { text } : text })
      if (!confirm || !isSameUser()) return false
    }
    const hideLoading = loading ? showLoading(loading) : () => {}
    const answer = await sendAndVerify(sent).finally(() => {
      hideLoading()
      void afterSending?.()
    })
    if (answer === false) {
      reportFailure()
      return false
    }
    draft?.finish()
    if (successToast) toast(successToast)
    await onSaved?.(sent)
    await leave?.(leaveDelay)
  })
}
