/**
 * Sends changes of one record one after another. If a change gets no answer, it may still arrive late and undo the next change. So the
 * next change waits. If the same change is sent again, it needn't wait.
 */
import { blockRestart } from '@/platform/lifecycle'
import { wait } from '@/platform/timers'
import { asRecord } from '@/utils/shapes'
import { isUnanswered, type RequestOptions } from './request'

/** After the connection has broken, a change may still reach the server for this time, in ms. */
export const lateArrivalTime = 12 * 1000

/** The latest change of each record. `over` settles when neither it nor an earlier one can arrive any more. */
const latest = new Map<string, { text: string, over: Promise<unknown> }>()

export function sendInTurn<Answer>({ url, data }: Pick<RequestOptions, 'url' | 'data'>, send: () => Promise<Answer>, sayWait: () => void) {
  const { id, workOrderId } = asRecord<{ id: string, workOrderId: string }>(data)
  const key = `${url} ${id ?? workOrderId}`
  const text = JSON.stringify(data)
  const earlier = latest.get(key)
  async function run() {
    if (earlier && earlier.text !== text) {
      const patience = setTimeout(sayWait, 500)
      await blockRestart(earlier.over)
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
