import { isUnanswered, quietly, untilKnown, type ApiError } from '@/api/request'
import { toast } from '@/platform/dialogs'
import { awaitArrival } from './awaitArrival'

/**
 * Sends a change that means the same however often it arrives. Where its answer is lost, or an earlier try has been faster,
 * `hasArrived` tells, before the user hears of a failure.
 */
export async function sendChange(send: () => Promise<unknown>, hasArrived: () => Promise<boolean>) {
  try {
    await untilKnown(send)
  } catch (error) {
    const isLost = isUnanswered(error)
    if (await (isLost ? awaitArrival(hasArrived) : quietly(hasArrived).catch(() => false))) return
    if (isLost) toast((error as ApiError).msg)
    throw error
  }
}
