/*
 * Provides the four steps of a help request: accept, complete, revoke and give up. Each step
 * remembers the request as the user saw it, checks it for decisive changes, sends the step and
 * then reloads the page's data. If the answer gets lost, the request is loaded again, and its
 * state tells whether the step has worked.
 */
import { shallowRef } from 'vue'
import { useDecision, type DecisiveFields } from '@/composables/useDecision'
import { useSend } from '@/composables/useSend'
import { store } from '@/store'
import {
  acceptNeighborhoodHelp, cancelHelpByHelper, cancelHelpByPublisher, completeNeighborhoodHelp, getNeighborhoodHelp, helpStates,
  type HelpRequest,
} from './api/neighborhoodHelp'

interface Step {
  question?: string
  loading: string
  done: string
  send: (id: string, reason: string) => Promise<unknown>
  isDone: (help: HelpRequest) => boolean
}

const isHelper = ({ helpUserId }: HelpRequest) => helpUserId === store.userInfo.userId

/**
 * Gives undefined to the author, whose own edits to the content or reward are no news to them. For
 * others, the field itself is compared.
 */
const unlessAuthor = (field: keyof HelpRequest) => (help: HelpRequest) => help.userId === store.userInfo.userId ? undefined : help[field]

/**
 * A helper matters only while the request is accepted or done; in other states an id left in the
 * record is ignored.
 */
const helperOf = ({ helpStatus, helpUserId }: HelpRequest) =>
  [helpStates.accepted, helpStates.done].includes(helpStatus) ? helpUserId : undefined

/**
 * Lists the fields that could change the user's mind. Counters, names and times are false, so a
 * new like doesn't interrupt a step.
 */
const decisiveFields: DecisiveFields<HelpRequest> = {
  content: unlessAuthor('content'), mediaFileUrl: unlessAuthor('mediaFileUrl'), rewardIntegral: unlessAuthor('rewardIntegral'),
  helpStatus: true, helpUserId: helperOf,
  id: false, userId: false, avatar: false, nickName: false, createTime: false, neighborhoodId: false,
  approvalStatus: false, isLiked: false, likeCount: false, isCollected: false, collectCount: false, commentCount: false,
  acceptTime: false, completeTime: false, phone: false, secretInfo: false, helperNickName: false, helperRoomNumber: false,
  helperPhone: false,
}

export function useHelpSteps(reload: () => unknown) {
  const seenHelp = shallowRef<HelpRequest>()
  const { changes, open, check } = useDecision(seenHelp, {
    decisiveFields,
    reload: ({ id }) => getNeighborhoodHelp(id),
    ownEntries: () => [{ helpUserId: store.userInfo.userId }],
    describeChange: ({ userId }) =>
      userId === store.userInfo.userId ? '接单情况有变化，请核对后再操作' : '求助内容或接单情况有变化，请核对后再操作',
  })
  const createStep = ({ question, loading, done, send, isDone }: Step) => useSend({
    getEntries(help: HelpRequest, reason: string = '') {
      // Must come first: it records the request that the user is looking at, which the later check
      // needs for its comparison.
      open(help)
      return { id: help.id, reason }
    },
    // Revoking and giving up have no question here, so this gives undefined for them.
    question: () => question,
    check,
    send: ({ id, reason }) => send(id, reason),
    ifAnswerLost: async ({ id }) => isDone(await getNeighborhoodHelp(id)),
    loading,
    afterSending: reload,
    successToast: { text: done, icon: 'success' },
  })
  return {
    changes,
    accept: createStep({
      question: '是否确认接单？', loading: '正在接单', done: '接单成功', send: acceptNeighborhoodHelp,
      // The status alone proves nothing, because another neighbour may have been faster; the
      // helper must also be this user.
      isDone: help => help.helpStatus === helpStates.accepted && isHelper(help),
    }),
    complete: createStep({
      question: '是否确认完成该帮助？', loading: '正在确认完成', done: '确认完成成功', send: completeNeighborhoodHelp,
      isDone: ({ helpStatus }) => helpStatus === helpStates.done,
    }),
    revoke: createStep({
      loading: '正在撤销', done: '撤销成功', send: cancelHelpByPublisher, isDone: ({ helpStatus }) => helpStatus === helpStates.revoked,
    }),
    giveUp: createStep({
      loading: '正在取消', done: '取消接单成功', send: cancelHelpByHelper, isDone: ({ helpStatus }) => helpStatus === helpStates.waiting,
    }),
  }
}
