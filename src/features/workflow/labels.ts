/*
 * Translates the state codes of tasks and processes into a text and a color. Two tables cover the
 * codes, and taskResultLabel first handles the states that a task has without a code.
 */
import { statusTable, type Status } from '@/utils/statusTable'
import type { WflowListItem, WflowProgressRecord } from './api/wflowTask'

const taskResult = statusTable({
  agree: ['已同意', 'green'],
  complete: ['已办理', 'green'],
  refuse: ['已拒绝', 'red'],
  transfer: ['已转交', 'blue'],
  recall: ['已退回', 'yellow'],
}, ['处理中', 'blue'])

type Task = Partial<Pick<WflowListItem, 'isFuture' | 'taskResult' | 'finishTime'> & Pick<WflowProgressRecord, 'result'>>

export function taskResultLabel({ isFuture, result, taskResult: other, finishTime }: Task): Status {
  if (isFuture) return { text: '等待中...', color: 'gray' }
  const code = result || other
  // A task that ended without a code counts as cancelled.
  return !code && finishTime ? { text: '已取消', color: 'gray' } : taskResult(code)
}

export const instanceStatusLabel = statusTable({
  RUNNING: ['进行中', 'blue'],
  COMPLETE: ['已结束', 'blue'],
  PASS: ['审批通过', 'green'],
  CANCEL: ['已撤销', 'gray'],
  REFUSE: ['审批驳回', 'red'],
}, ['未知状态', 'gray'])
