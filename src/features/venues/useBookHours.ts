import { isCalledOff, isUnanswered, leaveFailureToCaller, tellFailure } from '@/api/request'
import { modal } from '@/platform/dialogs'
import { usePage } from '@/platform/pages'
import { awaitArrival } from '@/services/awaitArrival'

const arrived = '没有收到预约结果。所选时段现已被预约，可能就是这次提交的，请先核实，不要重复预约。'
const unknown = '没有收到预约结果，目前也未查到该时段被预约。请稍后查看时段，再决定是否重新提交。'

/**
 * Books hours that no list shows as the user's own. It is sent once: sent again, it could be refused for itself, or stand twice.
 * `look` shows the hours as they are now, and answers whether the chosen ones are gone. That is all there is to say where nobody
 * has answered.
 */
export function useBookHours(look: () => Promise<boolean>) {
  const page = usePage()
  return async (send: () => Promise<unknown>, refused: (refusal: unknown) => unknown = () => {}) => {
    // The hours that are gone by now may be gone to this one.
    page.isUnsure = true
    try {
      await leaveFailureToCaller(send)
      return true
    } catch (error) {
      if (isCalledOff(error)) return
      if (!isUnanswered(error)) {
        tellFailure(error)
        refused(error)
        return void await look()
      }
      const isTaken = await awaitArrival(async () => await look() || undefined)
      await modal({ title: page.title, text: isTaken ? arrived : unknown, showCancel: false, confirmText: '知道了' })
    } finally {
      page.isUnsure = false
    }
  }
}
