import { lateArrivalTime } from '@/api/changesInTurn'
import { isCancelledCall, isUnanswered, leaveFailureToCaller, quietly, showFailure, wasNotSent, type ApiError } from '@/api/failures'
import { isServerReachable } from '@/api/losses'
import { forThisUser } from '@/api/token'
import { hideToast, toast } from '@/platform/dialogs'
import { wait } from '@/platform/timers'
import { awaitArrival, maySendAgain } from './awaitArrival'

/** If sending fails, `hasArrived` checks whether the server has saved the change, because perhaps only the answer got lost. */
export async function sendChange(send: () => Promise<unknown>, hasArrived: () => Promise<boolean>, isAcceptedOnce?: boolean) {
  try {
    return await leaveFailureToCaller(send)
  } catch (error) {
    if (isCancelledCall(error)) throw error
    const findChange = () => isUnanswered(error)
      ? awaitArrival(hasArrived, { isShort: maySendAgain(error, isAcceptedOnce) })
      : quietly(hasArrived).catch(() => false)
    if (!wasNotSent(error) && await findChange()) return
    showFailure(error)
    throw error
  }
}

/**
 * Returns a function that sends changes which must not arrive twice. `isSaved` loads the record and returns whether it contains the change.
 */
export function createCheckedSender<Sent>(isSaved: (sent: Sent) => Promise<boolean>, isAcceptedOnce?: boolean) {
  let lost: { sent: Sent, time: number } | undefined

  async function hasArrived(sent: Sent) {
    if (!lost) return false
    const earlier = lost
    const mayStillArrive = performance.now() - earlier.time < lateArrivalTime
    if (mayStillArrive && !await isSaved(earlier.sent)) await awaitArrival(() => isSaved(earlier.sent))
    return isSaved(sent)
  }

  return async function sendChecked(sent: Sent, send: () => Promise<unknown>) {
    const sendAndNote = () => send().catch((error) => {
      if (isUnanswered(error) && !maySendAgain(error, isAcceptedOnce)) lost = { sent, time: performance.now() }
      throw error
    })
    const answer = await hasArrived(sent) || await sendChange(sendAndNote, () => isSaved(sent), isAcceptedOnce)
    lost = undefined
    return answer
  }
}

const mostTries = 3

/**
 * Repeats a change up to three times if no answer comes, so use it only for changes that may safely arrive twice. `isDone` runs after a
 * refusal, and returns true if an earlier try has already made the change.
 */
export async function sendUntilAnswered(send: () => Promise<unknown>, isDone: (refusal: ApiError) => unknown) {
  const sendNow = forThisUser(send)
  for (let tries = 1; ; tries++) {
    try {
      const answer = await leaveFailureToCaller(sendNow)
      if (tries > 1) hideToast()
      return answer
    } catch (error) {
      if (isCancelledCall(error)) throw error
      const isLost = isUnanswered(error)
      if (!isLost && await isDone(error as ApiError)) return hideToast()
      if (!isLost || tries === mostTries || !await isServerReachable()) {
        showFailure(error)
        throw error
      }
      toast({ text: '正在确认结果，请稍候', duration: 5000 })
      await wait(1000 * tries)
    }
  }
}
