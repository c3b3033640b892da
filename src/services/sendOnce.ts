import { isUnanswered, type Quietly } from '@/api/request'
import { wait } from '@/platform/timers'

/** What lists held before something went there that nobody answered. */
const unanswered = new Map<string, string[]>()

/**
 * Sends what costs something and must not arrive twice: when its answer is lost, the list that it joins tells whether it
 * has arrived, then and before the same is sent again. Answers whether it was an earlier one that had arrived.
 */
export async function sendOnce(name: string, listIds: (quietly?: Quietly) => Promise<string[]>, send: () => Promise<unknown>) {
  async function hasArrived(quietly?: Quietly) {
    const before = unanswered.get(name)
    if (!before || (await listIds(quietly)).every(id => before.includes(id))) return false
    unanswered.delete(name)
    return true
  }

  if (await hasArrived()) return true
  const before = await listIds()
  try {
    await send()
  } catch (error) {
    if (!isUnanswered(error)) throw error
    unanswered.set(name, before)
    for (let asked = 0; asked < 3; asked++) {
      await wait(1000)
      if (await hasArrived({ quiet: true }).catch(() => false)) return false
    }
    throw error
  }
  unanswered.delete(name)
  return false
}
