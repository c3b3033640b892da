/*
 * Checks how single tasks become steps. Each row of the table gives tasks and the expected steps,
 * written as the node id followed by the number of its tasks, so a2 means two joined tasks of node
 * a.
 */
import { expect, test } from 'vitest'
import type { WflowProgressRecord } from './api/wflowTask'
import { mergeProgress } from './mergeProgress'

const record = (nodeId: string, second: number | '', more: Partial<WflowProgressRecord> = {}): WflowProgressRecord =>
  ({
    nodeId, name: nodeId, nodeType: 'APPROVAL', startTime: second === '' ? '' : `2026-12-01 09:00:${String(second).padStart(2, '0')}`,
    ...more,
  })

// In the first row, second 13 is one second after the previous task but three after the first, so
// that task begins a new step.
test.each<[string, WflowProgressRecord[], string[]]>([
  [
    'tasks of a step are joined if they begin within two seconds of the first one',
    [record('a', 10), record('a', 12), record('a', 13)], ['a2', 'a1'],
  ],
  ['tasks of parallel branches are joined for each branch', [record('a', 10), record('b', 10), record('a', 11)], ['a2', 'b1']],
  [
    'if a process was sent back, tasks from before and after that aren\'t joined',
    [record('a', 10), record('b', 11, { result: 'recall' }), record('a', 12)], ['a1', 'b1', 'a1'],
  ],
  [
    'if a process was sent back, tasks from before that are joined',
    [record('a', 10), record('a', 10), record('b', 12, { result: 'recall' })], ['a2', 'b1'],
  ],
  [
    'tasks without a time, or with a time in the future, stay in the history',
    [record('a', 10, { result: 'recall' }), record('b', ''), record('c', 59, { startTime: '2999-01-01 00:00:00' })], ['a1', 'b1', 'c1'],
  ],
])('%s', (_name, records, steps) => {
  expect(mergeProgress(records).map(({ nodeId, records }) => nodeId + records.length)).toEqual(steps)
})

test('a step ends when all its tasks have ended, and its earliest comment comes first', () => {
  const comment = (createTime: string) => [{ id: createTime, user: { id: '1', name: 'Ann' }, createTime }]
  const [step] = mergeProgress([
    record('a', 1, { comment: comment('10:05') }), record('a', 1, { comment: comment('10:01'), finishTime: '10:01' }),
  ])
  // The first task is unfinished, so the step has no finish time, although the other task has one.
  expect([step.finishTime, step.comment.map(({ id }) => id)]).toEqual([undefined, ['10:01', '10:05']])
  expect(mergeProgress(null)).toEqual([])
})
