/*
 * Describes the progress of a process for the reader. A step with one task names the person and
 * often the outcome, a step with several gives the number of people, and badgeOf chooses the mark
 * of a single task.
 */
import type { WflowProgressRecord } from '@/features/workflow/api/wflowTask'
import { taskResultLabel } from '@/features/workflow/labels'
import type { ProgressStep } from '@/features/workflow/mergeProgress'

const modes: Record<string, string> = { AND: '会签', OR: '或签', NEXT: '顺序会签' }
const subProcessResults: Record<string, string> = { agree: '审批通过', cancel: '被撤销', refuse: '被驳回' }

function lineOfOne(record: WflowProgressRecord) {
  const name = record.user?.name ?? ''
  if (record.nodeType === 'APPROVAL') return `${name}（${taskResultLabel(record).text}）`
  if (record.nodeType === 'CC') return `抄送 ${name}`
  if (record.nodeType === 'SUBPROC') return `${name} 发起的子流程（${subProcessResults[record.result ?? ''] ?? '正在处理中'}）`
  return record.result === 'comment' ? `${name}（添加了评论）` : name
}

export function describeProgressStep({ records, nodeType, approvalMode }: ProgressStep) {
  if (records.length === 1) return lineOfOne(records[0])
  const count = `${records.length}人`
  if (nodeType === 'CC') return `抄送 ${count}`
  if (nodeType !== 'APPROVAL') return count
  const mode = modes[approvalMode ?? '']
  // An approval step with an unknown mode gets no text at all.
  return mode ? `${count}（${mode}）` : ''
}

const badges: Record<string, string> = {
  agree: 'success', complete: 'success', refuse: 'error', comment: 'comment', transfer: 'transfer', recall: 'recall',
}

/**
 * The order matters: a future or open task gets its waiting or pending mark whatever its result,
 * and a finished CC task is marked before the table is asked.
 */
export function badgeOf({ isFuture, finishTime, nodeType, result }: WflowProgressRecord) {
  if (isFuture) return 'waiting'
  if (!finishTime) return 'pending'
  if (nodeType === 'CC') return 'cc'
  return badges[result ?? ''] ?? (nodeType === 'cancel' ? 'cancel' : '')
}
