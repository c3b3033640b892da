import { forThisUser, isCalledOff, isUnanswered, leaveFailureToCaller, quietly, tellFailure } from '@/api/request'
import { hideToast, toast } from '@/platform/dialogs'
import { wait } from '@/platform/timers'

/**
 * Looks several times for something whose answer got lost: it may arrive at the service some seconds later. Without a network it gives
 * up early.
 */
export async function awaitArrival<Found>(find: () => Promise<Found | undefined>) {
  const findNow = forThisUser(find)
  for (let asked = 0, failed = 0; asked < 6 && failed < 3; asked++) {
    await wait(1000 + 400 * asked)
    if (asked === 1) toast({ text: '正在确认结果，请稍候', duration: 5000 })
    const found = await quietly(findNow).catch((error) => {
      if (isCalledOff(error)) throw error
      failed++
    })
    if (!found) continue
    if (asked) hideToast()
    return found
  }
}

/** Returns the record that `send` makes. If the answer gets lost, `find` looks for the record. */
export const sendOrFind = <Made>(send: () => Promise<Made>, find: () => Promise<Made | undefined>) =>
  leaveFailureToCaller(send).catch(async (error) => {
    const made = isUnanswered(error) && !isCalledOff(error) && await awaitArrival(find)
    if (made) return made
    tellFailure(error)
    throw error
  })
