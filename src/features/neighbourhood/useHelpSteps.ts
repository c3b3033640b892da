import { shallowRef } from 'vue'
import { runOnce } from '@/composables/runOnce'
import { useDecision, type Grounds } from '@/composables/useDecision'
import { modal, showLoading, toast } from '@/platform/dialogs'
import { store } from '@/store'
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

/** Who asks knows what for. */
const ofOthers = (field: keyof HelpRequest) => (help: HelpRequest) => help.userId === store.userInfo.userId ? undefined : help[field]

/** Who has given up may still be named in what waits, or was revoked; a list needn't say so. */
const helperOf = ({ helpStatus, helpUserId }: HelpRequest) => ['1', '2'].includes(helpStatus) ? helpUserId : undefined

/** What is asked for, what it is worth, and who gets that: there may be another neighbour than the one that the user sees. */
const grounds: Grounds<HelpRequest> = {
  content: ofOthers('content'), mediaFileUrl: ofOthers('mediaFileUrl'), rewardIntegral: ofOthers('rewardIntegral'),
  helpStatus: true, helpUserId: helperOf,
  id: false, userId: false, avatar: false, nickName: false, createTime: false, neighborhoodId: false,
  approvalStatus: false, isLiked: false, likeCount: false, isCollected: false, collectCount: false, commentCount: false,
  acceptTime: false, completeTime: false, phone: false, secretInfo: false, helperNickName: false, helperRoomNumber: false,
  helperPhone: false,
}

/** How the two go on with a request, step by step. After each one it is read again: the other may have been faster. */
export function useHelpSteps(reload: () => unknown) {
  const { changes, open, check } = useDecision(shallowRef<HelpRequest>(), {
    grounds,
    ask: ({ id }) => getNeighborhoodHelp(id),
    own: () => [{ helpUserId: store.userInfo.userId }],
    says: ({ userId }) =>
      userId === store.userInfo.userId ? '接单情况有变化，请核对后再操作' : '求助内容或接单情况有变化，请核对后再操作',
  })
  const step = runOnce(async (name: keyof typeof steps, help: HelpRequest, reason: string = '') => {
    const { question, busy, done, send }: Step = steps[name]
    open(help)
    if (question && !(await modal({ title: '提示', text: question })).confirm) return
    const hideLoading = showLoading(busy)
    try {
      await check()
      await send(help.id, reason)
      toast({ text: done, icon: 'success' })
    } finally {
      hideLoading()
      await reload()
    }
  })
  return { step, changes }
}
