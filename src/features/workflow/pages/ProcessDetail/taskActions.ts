import { untilKnown } from '@/api/request'
import {
  approvalTask, getFormAndProcessProgress, type TaskAction, type WflowComment, type WflowHandleRequest, type WflowInstance,
  type WflowProgressRecord,
} from '@/features/workflow/api/wflowTask'
import { sendOnce, settleArrived, type Arrival } from '@/services/sendOnce'
import { store } from '@/store'
import { asList } from '@/utils/shapes'

/** What the sheet of an action is called, and what it asks for. */
export const actionTexts: Record<TaskAction, { title: string, tip: string }> = {
  comment: { title: '添加评论', tip: '评论内容' },
  transfer: { title: '转交流程', tip: '转交意见' },
  afterAdd: { title: '流程节点加签', tip: '加签意见' },
  recall: { title: '退回流程', tip: '退回意见' },
  cancel: { title: '撤销流程', tip: '撤销原因' },
  agree: { title: '审批同意', tip: '审批意见' },
  complete: { title: '提交办理', tip: '办理意见' },
  refuse: { title: '审批拒绝', tip: '审批意见' },
}

export const isMine = ({ user }: Pick<WflowProgressRecord, 'user'>) => Boolean(user) && user!.id === store.userInfo.userId
const progressOf = ({ progress }: WflowInstance) => asList<WflowProgressRecord>(progress)

/** What waits for the user in a process. */
export const ownTasksOf = (instance: WflowInstance) =>
  progressOf(instance).filter(record => isMine(record) && !record.isFuture && !record.finishTime)

export const isOpenTask = (instance: WflowInstance, id: string) =>
  progressOf(instance).some(({ taskId, finishTime }) => taskId === id && !finishTime)

/** The task that an action is about: of several the one in the step that was opened. */
export function taskFor(action: TaskAction, instance: WflowInstance, nodeId?: string) {
  const own = ownTasksOf(instance)
  const task = own.find(record => record.nodeId === nodeId) ?? own[0]
    ?? (action === 'cancel' ? progressOf(instance).find(({ finishTime }) => !finishTime) : undefined)
  return task?.taskId ?? null
}

type Asked = Pick<WflowHandleRequest, 'action' | 'instanceId' | 'taskId'>

/** What a process shows of an action once it has arrived. */
function marksOf(instance: WflowInstance, { action, taskId }: Asked) {
  const progress = progressOf(instance)
  if (action === 'cancel') return instance.result === 'CANCEL' ? [{ id: action, mark: action }] : []
  if (action === 'comment') return commentMarks(instance)
  if (action === 'afterAdd') return progress.map(({ taskId, user }) => ({ id: taskId, mark: user?.id }))
  return progress.filter(record => record.taskId === taskId && record.result === action).map(() => ({ id: action, mark: action }))
}

const commentMarks = (instance: WflowInstance) => progressOf(instance)
  .flatMap(({ comment }) => asList<WflowComment>(comment)).filter(isMine).map(({ id, text }) => ({ id, mark: text ?? '' }))

/** Its answer may have got lost: who opens its sheet again doesn't find it there to be said once more. */
export const hasSaid = (instance: WflowInstance, text?: string) => Boolean(text) && commentMarks(instance).some(({ mark }) => mark === text)

interface Mark { id?: string, mark?: string }
const arrivalOf = (asked: Asked, read = () => getFormAndProcessProgress(asked.instanceId)): Arrival<{ mark?: unknown }, Mark> => ({
  name: `wflow:${asked.action}:${asked.taskId ?? asked.instanceId}`, by: ['mark'], single: asked.action !== 'comment',
  list: async () => marksOf(await read(), asked),
})

/** What the process shows has arrived: the same comment once more is another one. */
export const settleShown = (asked: Asked, instance: WflowInstance) => settleArrived(arrivalOf(asked, async () => instance))

/** Sends what the user does with a process. After a lost answer the process itself tells whether it has arrived. */
export function sendAction(body: WflowHandleRequest, check: () => Promise<unknown> = async () => {}) {
  const { action, comment: { text, attachments }, targetUser } = body
  const mark = { comment: text, afterAdd: targetUser }[action as string] ?? action
  const send = () => check().then(() => untilKnown(() => approvalTask(body)))
  return sendOnce({ mark, files: attachments.map(({ id }) => id) }, send, arrivalOf(body))
}
