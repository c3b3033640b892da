/** The server's history has one task for each person, even within a step. */
import dayjs from '@/platform/dayjs'
import type { WflowComment, WflowProgressRecord } from './api/wflowTask'
import { asList } from '@/utils/shapes'

export interface ProgressStep extends Pick<WflowProgressRecord, 'nodeId' | 'name' | 'nodeType' | 'approvalMode' | 'finishTime'> {
  records: WflowProgressRecord[]
  comment: WflowComment[]
}

/**
 * Without a time this is NaN, which fails every comparison, so such a task joins no other and ends
 * the part that belongs to a recall.
 */
const startOf = ({ startTime }: WflowProgressRecord) => startTime ? dayjs(startTime).valueOf() : NaN
/** In ms. Tasks of the same step belong together if they begin within this time. */
const togetherWithin = 2000

const toStep = (record: WflowProgressRecord): ProgressStep => {
  const { nodeId, name, nodeType, approvalMode, finishTime } = record
  return { nodeId, name, nodeType, approvalMode, finishTime, records: [record], comment: asList(record.comment) }
}

/**
 * The newest record supplies the name and the mode.
 */
function join(step: ProgressStep, record: WflowProgressRecord): ProgressStep {
  const comment = [...step.comment, ...asList<WflowComment>(record.comment)]
  if (step.records.length === 1) comment.sort((one, other) => String(one.createTime).localeCompare(String(other.createTime)))
  const records = [...step.records, record]
  return {
    ...toStep(record), records, comment,
    finishTime: records.every(({ finishTime }) => finishTime) ? record.finishTime : undefined,
  }
}

function toSteps(records: WflowProgressRecord[]) {
  const steps: ProgressStep[] = []
  for (const record of records) {
    // The distance is measured from the step's first task, so a step can't grow without end:
    // starts at 10, 12 and 13 seconds give a step of two tasks and a step of one.
    const place = steps.findIndex(({ nodeId, records: [first] }) =>
      nodeId === record.nodeId && Math.abs(startOf(first) - startOf(record)) <= togetherWithin)
    if (place < 0) steps.push(toStep(record))
    else steps[place] = join(steps[place], record)
  }
  return steps
}

export function mergeProgress(progress: unknown): ProgressStep[] {
  let rest = asList<WflowProgressRecord>(progress)
  // Each recall closes a part, which reaches up to the first task that begins later, and tasks are
  // joined just within their part. With a at 10, a recall of b at 11 and a at 12, the second a
  // gets its own step.
  const parts = rest.filter(({ result }) => result === 'recall').map((recall) => {
    const later = rest.findIndex(record => !(startOf(record) <= startOf(recall)))
    const part = later < 0 ? rest : rest.slice(0, later)
    rest = rest.slice(part.length)
    return part
  })
  return [...parts, rest].flatMap(toSteps)
}
