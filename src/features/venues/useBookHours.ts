import { isCancelledCall, isUnanswered, leaveFailureToCaller, proxyStatusOf, showFailure } from '@/api/failures'
import { pageDialogs } from '@/platform/dialogs'
import { usePage } from '@/platform/pages'
import { awaitArrival } from '@/services/awaitArrival'

const hoursAreTaken = '没有收到预约结果。所选时段现在已被预约，可能就是您刚才提交的。请先核实，不要重复预约。'
const hoursAreFree = '没有收到预约结果，暂未查到该时段被预约。请稍后再查看，确认未约上再重新预约。'

/** A proxy has answered because the server was busy, so the booking has most likely not arrived. */
const isTurnedAway = (error: unknown) => [429, 503].includes(proxyStatusOf(error))
const describeTurnedAway = (isTaken?: boolean) =>
  `系统繁忙，这次预约很可能没有成功。${isTaken ? '所选时段现在已被预约，请选择其他时段。' : '请重新提交。'}`

/** If the answer gets lost, `reloadHours` finds out whether the hours are taken now. */
export function useBookHours(reloadHours: () => Promise<boolean>) {
  const page = usePage()
  const { modal } = pageDialogs()
  return async (send: () => Promise<unknown>, onRefused: (refusal: unknown) => unknown = () => {}) => {
    // Stops the page from loading the hours, because the hours of this booking would show as taken.
    page.isChangePending = true
    try {
      await leaveFailureToCaller(send)
      return true
    } catch (error) {
      if (isCancelledCall(error)) return
      if (!isUnanswered(error)) {
        showFailure(error)
        onRefused(error)
        return void await reloadHours()
      }
      const isShort = isTurnedAway(error)
      const isTaken = await awaitArrival(async () => await reloadHours() || undefined, { isShort })
      const text = isShort ? describeTurnedAway(isTaken) : isTaken ? hoursAreTaken : hoursAreFree
      await modal({ title: page.title, text, showCancel: false, confirmText: '知道了', outlivesPage: true })
    } finally {
      page.isChangePending = false
    }
  }
}
