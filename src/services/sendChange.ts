import { isCalledOff, isUnanswered, quietly, tellFailure, untilKnown } from '@/api/request'
import { awaitArrival } from './awaitArrival'

/**
 * Sends a change that means the same however often it arrives. Where its answer is lost, or an earlier try has been faster,
 * `hasArrived` tells, before the user hears of a failure.
 */
export async function sendChange(send: () => Promise<unknown>, hasArrived: () => Promise<boolean>) {
  try {
    await untilKnown(send)
  } catch (error) {
    if (isCalledOff(error)) throw error
    if (await (isUnanswered(error) ? awaitArrival(hasArrived) : quietly(hasArrived).catch(() => false))) return
    tellFailure(error)
    throw error
  }
}
