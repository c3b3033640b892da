/**
 * Changes of one record go out in turn. One that nobody has answered may still arrive, and would undo the next, which waits
 * until it can't any more. The same once more does no harm.
 */
import { holdRestart } from '@/platform/lifecycle'
import { wait } from '@/platform/timers'
import { asRecord } from '@/utils/shapes'
import { isUnanswered, type RequestOptions } from './request'

/** So long after the line is gone, in ms, something may still arrive. */
export const lateArrivalTime = 12 * 1000

/** What was sent last of each record, and when nothing can arrive any more, neither of it nor of those before it. */
const latest = new Map<string, { text: string, over: Promise<unknown> }>()

export function sendInTurn<Answer>({ url, data }: Pick<RequestOptions, 'url' | 'data'>, send: () => Promise<Answer>, sayWait: () => void) {
  const { id, workOrderId } = asRecord<{ id: string, workOrderId: string }>(data)
  const key = `${url} ${id ?? workOrderId}`
  const text = JSON.stringify(data)
  const earlier = latest.get(key)
  async function run() {
    if (earlier && earlier.text !== text) {
      const patience = setTimeout(sayWait, 500)
      await holdRestart(earlier.over)
      clearTimeout(patience)
    }
    return send()
  }
  const answer = run()
  const ended = answer.catch(error => isUnanswered(error) ? wait(lateArrivalTime) : undefined)
  const own = { text, over: Promise.all([earlier?.over, ended]) }
  latest.set(key, own)
  void own.over.then(() => latest.get(key) === own && latest.delete(key))
  return answer
}
