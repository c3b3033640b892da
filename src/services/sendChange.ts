import { lateArrivalTime } from '@/api/changesInTurn'
import {
  forThisUser, isCancelledCall, isServerReachable, isUnanswered, leaveFailureToCaller, quietly, showFailure, type ApiError,
} from '@/api/request'
import { hideToast, toast } from '@/platform/dialogs'
import { wait } from '@/platform/timers'
import { awaitArrival } from './awaitArrival'

/**
 * Whether the app hasn't sent the change at all: somebody else has changed the record meanwhile, or the latest record couldn't be loaded.
 */
const wasNotSent = ({ code }: ApiError) => ['CHANGED', 'NOT_SENT'].includes(String(code))

/**
 * Sends a change. If this fails, `hasArrived` first checks whether the server has saved the change after all. The answer may have got
 * lost, or the server may refuse the change because an earlier try has arrived. The user gets an error message only if the change isn't
 * saved.
 */
export async function sendChange(send: () => Promise<unknown>, hasArrived: () => Promise<boolean>) {
  try {
    return await leaveFailureToCaller(send)
  } catch (error) {
    if (isCancelledCall(error)) throw error
    const findChange = () => isUnanswered(error) ? awaitArrival(hasArrived) : quietly(hasArrived).catch(() => false)
    if (!wasNotSent(error as ApiError) && await findChange()) return
    showFailure(error)
    throw error
  }
}

/**
 * For changes that must not be sent twice. Returns a function that sends a change. If an earlier try got no answer, this function first
 * checks whether that try has arrived, or may still arrive. `isSaved` loads the record and returns whether it contains the change.
 */
export function createCheckedSender<Sent>(isSaved: (sent: Sent) => Promise<boolean>) {
  let lost: { sent: Sent, time: number } | undefined

  async function hasArrived(sent: Sent) {
    if (!lost) return false
    const earlier = lost
    const mayStillArrive = performance.now() - earlier.time < lateArrivalTime
    if (!await isSaved(earlier.sent) && mayStillArrive) await awaitArrival(() => isSaved(earlier.sent))
    return isSaved(sent)
  }

  return async function sendChecked(sent: Sent, send: () => Promise<unknown>) {
    try {
      const answer = await hasArrived(sent) || await sendChange(send, () => isSaved(sent))
      lost = undefined
      return answer
    } catch (error) {
      if (isUnanswered(error)) lost = { sent, time: performance.now() }
      throw error
    }
  }
}

/** After this many tries without an answer, the user gets an error message. */
const mostTries = 3

/**
 * For changes that may safely arrive twice. Sends a change again if it gets no answer. `isDone` returns whether the server refuses the
 * second try only because the first one has arrived.
 */
export async function sendUntilAnswered(send: () => Promise<unknown>, isDone: (refusal: ApiError) => unknown = () => false) {
  const sendNow = forThisUser(send)
  for (let tries = 1; ; tries++) {
    try {
      const answer = await leaveFailureToCaller(sendNow)
      if (tries > 1) hideToast()
      return answer
    } catch (error) {
      if (isCancelledCall(error)) throw error
      const isLost = isUnanswered(error)
      if (tries > 1 && !isLost && await isDone(error as ApiError)) return hideToast()
      if (!isLost || tries === mostTries || !await isServerReachable()) {
        showFailure(error)
        throw error
      }
      toast({ text: '正在确认结果，请稍候', duration: 5000 })
      await wait(1000 * tries)
    }
  }
}
