import { isCancelledCall, isUnanswered, leaveFailureToCaller, proxyStatusOf, quietly, showFailure } from '@/api/failures'
import { forThisUser } from '@/api/token'
import { countNewRecord } from '@/api/userChanges'
import { hideToast, toast } from '@/platform/dialogs'
import { wait } from '@/platform/timers'

/**
 * True if the user can soon send the change again: a proxy has answered because the server was busy or down, and if the change has arrived
 * after all, the server refuses the second one.
 */
export const maySendAgain = (error: unknown, isAcceptedOnce?: boolean) =>
  Boolean(isAcceptedOnce) && [429, 502, 503].includes(proxyStatusOf(error))

/**
 * Call this function when the answer to a change got lost. The change may reach the server some seconds later, so `find` runs several times
 * until it returns something. With `isShort`, it runs only twice.
 */
export async function awaitArrival<Found>(find: () => Promise<Found | undefined>, { isShort = false } = {}) {
  const findNow = forThisUser(find)
  for (let tries = 0, failures = 0; tries < (isShort ? 2 : 6) && failures < 3; tries++) {
    await wait(1000 + 400 * tries)
    if (tries === 1 && !isShort) toast({ text: '正在确认结果，请稍候', duration: 5000 })
    const found = await quietly(findNow).catch((error) => {
      if (isCancelledCall(error)) throw error
      failures++
    })
    if (!found) continue
    if (tries) hideToast()
    return found
  }
}

export function sendOrFind<Made>(send: () => Promise<Made>, find: () => Promise<Made | undefined>) {
  const answer = leaveFailureToCaller(send)
  // If the answer gets lost, the server may still have made the record.
  answer.then(countNewRecord, error => isUnanswered(error) && countNewRecord())
  return answer.catch(async (error) => {
    const made = isUnanswered(error) && !isCancelledCall(error) && await awaitArrival(find)
    if (made) return made
    showFailure(error)
    throw error
  })
}
