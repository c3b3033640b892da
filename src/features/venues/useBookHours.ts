import { isCalledOff, isUnanswered, leaveFailureToCaller, tellFailure } from '@/api/request'
import { modal } from '@/platform/dialogs'
import { usePage } from '@/platform/pages'
import { awaitArrival } from '@/services/awaitArrival'

const hoursAreTaken = '没有收到预约结果。所选时段现已被预约，可能就是这次提交的，请先核实，不要重复预约。'
const hoursAreFree = '没有收到预约结果，目前也未查到该时段被预约。请稍后查看时段，再决定是否重新提交。'

/**
 * Sends a booking that no list shows to its user. It is sent only once, since a second try might book twice, or be refused because
 * of the first. `reloadHours` returns whether the chosen hours are taken now. After a lost answer that is all that the app can say.
 */
export function useBookHours(reloadHours: () => Promise<boolean>) {
  const page = usePage()
  return async (send: () => Promise<unknown>, refused: (refusal: unknown) => unknown = () => {}) => {
    // The hours may be taken now by this very booking, so the page mustn't load them again yet.
    page.isUnsure = true
    try {
      await leaveFailureToCaller(send)
      return true
    } catch (error) {
      if (isCalledOff(error)) return
      if (!isUnanswered(error)) {
        tellFailure(error)
        refused(error)
        return void await reloadHours()
      }
      const isTaken = await awaitArrival(async () => await reloadHours() || undefined)
      await modal({ title: page.title, text: isTaken ? hoursAreTaken : hoursAreFree, showCancel: false, confirmText: '知道了' })
    } finally {
      page.isUnsure = false
    }
  }
}
