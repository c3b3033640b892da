import { runOnce } from '@/composables/runOnce'
import { hideLoading, modal, showLoading, toast } from '@/platform/dialogs'
import {
  acceptNeighborhoodHelp, cancelHelpByHelper, cancelHelpByPublisher, completeNeighborhoodHelp, deleteHelpByUser, getNeighborhoodHelp,
  type HelpRequest,
} from './api/neighborhoodHelp'

interface Step {
  question?: string
  busy: string
  done: string
  send: (id: string, reason: string) => Promise<unknown>
}

const steps = {
  accept: { question: '是否确认接单？', busy: '正在接单', done: '接单成功', send: acceptNeighborhoodHelp },
  complete: { question: '是否确认完成该帮助？', busy: '正在确认完成', done: '确认完成成功', send: completeNeighborhoodHelp },
  revoke: { busy: '正在撤销', done: '撤销成功', send: cancelHelpByPublisher },
  giveUp: { busy: '正在取消', done: '取消接单成功', send: cancelHelpByHelper },
  remove: { question: '是否确定删除该帮助', busy: '正在删除', done: '删除成功', send: deleteHelpByUser },
} satisfies Record<string, Step>

/** How the two go on with a request, step by step. After each one it is read again: the other may have been faster. */
export function useHelpSteps(reload: () => unknown) {
  return runOnce(async (name: keyof typeof steps, { id, helpUserId }: HelpRequest, reason: string = '') => {
    const { question, busy, done, send }: Step = steps[name]
    if (question && !(await modal({ title: '提示', text: question })).confirm) return
    showLoading(busy)
    try {
      // The points go to whoever helps now, who may not be the neighbour that the user sees.
      if (name === 'complete' && (await getNeighborhoodHelp(id)).helpUserId !== helpUserId) return toast('接单的邻居已变化，请核对')
      await send(id, reason)
      toast({ text: done, icon: 'success' })
    } finally {
      hideLoading()
      await reload()
    }
  })
}
