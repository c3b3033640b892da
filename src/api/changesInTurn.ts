/** Changes to a record are sent one after another, because an unanswered change may reach the server late and undo the next one. */
import { blockRestart } from '@/platform/lifecycle'
import { wait } from '@/platform/timers'
import { asRecord } from '@/utils/shapes'
import { isUnanswered } from './failures'
import type { RequestOptions } from './request'

/** An unanswered change may reach the server up to this many ms later. */
export const lateArrivalTime = 12 * 1000

/** `over` settles when this change and all earlier ones have ended. */
const latest = new Map<string, { text: string, over: Promise<unknown> }>()

export function sendInTurn<Answer>({ url, data }: Pick<RequestOptions, 'url' | 'data'>, send: () => Promise<Answer>, sayWait: () => void) {
  const { id, workOrderId } = asRecord<{ id: string, workOrderId: string }>(data)
  const key = `${url} ${id ?? workOrderId}`
  const text = JSON.stringify(data)
  const earlier = latest.get(key)
  async function run() {
    if (earlier && earlier.text !== text) {
      const notice = setTimeout(sayWait, 500)
      await blockRestart(earlier.over)
      clearTimeout(notice)
    }
    return send()
  }
  const answer = run()
  const ended = answer.catch(error => isUnanswered(error) ? wait(lateArrivalTime) : undefined)
  const change = { text, over: Promise.all([earlier?.over, ended]) }
  latest.set(key, change)
  void change.over.then(() => latest.get(key) === change && latest.delete(key))
  return answer
}
