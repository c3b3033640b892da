/*
 * Connects the user's actions with the tasks in the progress of a process. It tells which open
 * tasks belong to the signed-in user, picks the task to which an action applies, and finds out
 * after a lost answer whether the server has carried the action out. These checks read the
 * progress list of an instance, and isMine takes the signed-in user from the store.
 */
import {
  getFormAndProcessProgress, type TaskAction, type WflowComment, type WflowHandleRequest, type WflowInstance,
  type WflowProgressRecord,
} from '@/features/workflow/api/wflowTask'
import { store } from '@/store'
import { asList } from '@/utils/shapes'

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

/**
 * Entries without a user are nobody's, even while the store has no user id.
 */
export const isMine = ({ user }: Pick<WflowProgressRecord, 'user'>) => Boolean(user) && user!.id === store.userInfo.userId
const progressOf = ({ progress }: WflowInstance) => asList<WflowProgressRecord>(progress)

export const ownTasksOf = (instance: WflowInstance) =>
  progressOf(instance).filter(record => isMine(record) && !record.isFuture && !record.finishTime)

export const isOpenTask = (instance: WflowInstance, id: string) =>
  progressOf(instance).some(({ taskId, finishTime }) => taskId === id && !finishTime)

/** For cancelling a process, any unfinished task is enough. */
export function taskIdFor(action: TaskAction, instance: WflowInstance, nodeId?: string) {
  const ownTasks = ownTasksOf(instance)
  // The task of the opened node comes first, then the user's first open task. The result is null
  // if nothing fits.
  const task = ownTasks.find(record => record.nodeId === nodeId) ?? ownTasks[0]
    ?? (action === 'cancel' ? progressOf(instance).find(({ finishTime }) => !finishTime) : undefined)
  return task?.taskId ?? null
}

const ownCommentsOf = (instance: WflowInstance) =>
  progressOf(instance).flatMap(({ comment }) => asList<WflowComment>(comment)).filter(isMine)

/** Returns true if the user has already posted this text. Then the form doesn't fill it in again. */
export const hasCommented = (instance: WflowInstance, text?: string) =>
  Boolean(text) && ownCommentsOf(instance).some(comment => comment.text === text)

const countOpenTasks = (instance: WflowInstance, userId?: string) =>
  progressOf(instance).filter(({ user, finishTime }) => user?.id === userId && !finishTime).length

/** Returns whether the server has carried out an action whose answer got lost. */
export async function isActionDone({ instanceId, action, taskId, comment, targetUser }: WflowHandleRequest, before: WflowInstance) {
  const instance = await getFormAndProcessProgress(instanceId)
  if (action === 'cancel') return instance.result === 'CANCEL'
  // The target user may already have open tasks, so their number has to grow, for example from 1
  // to 2.
  if (action === 'afterAdd') return countOpenTasks(instance, targetUser) > countOpenTasks(before, targetUser)
  if (action === 'comment') {
    // An older comment with the same text must not pass as the new one.
    const olderIds = ownCommentsOf(before).map(({ id }) => id)
    return ownCommentsOf(instance).filter(({ id }) => !olderIds.includes(id))
      .some(({ text = '', attachments }) => text === comment.text && asList(attachments).length === comment.attachments.length)
  }
  // The result must equal the action, so a task that was refused is no proof that agree has
  // worked.
  return progressOf(instance).some(record => record.taskId === taskId && record.result === action)
}
