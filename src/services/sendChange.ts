import { lateArrivalTime } from '@/api/changesInTurn'
import {
  forThisUser, isCalledOff, isServiceReachable, isUnanswered, leaveFailureToCaller, quietly, tellFailure, type ApiError,
} from '@/api/request'
import { hideToast, toast } from '@/platform/dialogs'
import { wait } from '@/platform/timers'
import { awaitArrival } from './awaitArrival'

/** The user hasn't seen the latest record, or it couldn't be read. The change was never sent. */
const isHeldBack = ({ code }: ApiError) => ['CHANGED', 'NOT_SENT'].includes(String(code))

/**
 * Sends a change. If its answer gets lost, or it is refused because an earlier try has arrived, `hasArrived` finds out whether the
 * service has saved the change, before the user reads about a failure.
 */
export async function sendChange(send: () => Promise<unknown>, hasArrived: () => Promise<boolean>) {
  try {
    return await leaveFailureToCaller(send)
  } catch (error) {
    if (isCalledOff(error)) throw error
    const findChange = () => isUnanswered(error) ? awaitArrival(hasArrived) : quietly(hasArrived).catch(() => false)
    if (!isHeldBack(error as ApiError) && await findChange()) return
    tellFailure(error)
    throw error
  }
}

/**
 * For changes that must not be sent twice. Returns a function that first looks for an earlier try whose answer got lost. The next one
 * waits as long as the earlier one may still arrive. `stands` reads the record, and returns whether the change is in it.
 */
export function createDecider<Sent>(stands: (sent: Sent) => Promise<boolean>) {
  let lost: { sent: Sent, time: number } | undefined

  async function hasArrived(sent: Sent) {
    if (!lost) return false
    const earlier = lost
    const mayStillArrive = performance.now() - earlier.time < lateArrivalTime
    if (!await stands(earlier.sent) && mayStillArrive) await awaitArrival(() => stands(earlier.sent))
    return stands(sent)
  }

  return async function decide(sent: Sent, send: () => Promise<unknown>) {
    try {
      const answer = await hasArrived(sent) || await sendChange(send, () => stands(sent))
      lost = undefined
      return answer
    } catch (error) {
      if (isUnanswered(error)) lost = { sent, time: performance.now() }
      throw error
    }
  }
}

/** A change is sent this often before the user reads that no answer comes. */
const mostTries = 3

/**
 * For changes that do no harm when they arrive twice: sends them until the service answers. A later try may be refused only because an
 * earlier one has arrived: `isDone` says whether that is so.
 */
export async function sendUntilAnswered(send: () => Promise<unknown>, isDone: (refusal: ApiError) => unknown = () => false) {
  const sendNow = forThisUser(send)
  for (let tries = 1; ; tries++) {
    try {
      const answer = await leaveFailureToCaller(sendNow)
      if (tries > 1) hideToast()
      return answer
    } catch (error) {
      if (isCalledOff(error)) throw error
      const isLost = isUnanswered(error)
      if (tries > 1 && !isLost && await isDone(error as ApiError)) return hideToast()
      if (!isLost || tries === mostTries || !await isServiceReachable()) {
        tellFailure(error)
        throw error
      }
      toast({ text: '正在确认结果，请稍候', duration: 5000 })
      await wait(1000 * tries)
    }
  }
}
