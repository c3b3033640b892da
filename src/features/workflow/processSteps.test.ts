/*
 * Checks how a process definition becomes the list of steps that the starter sees, and which step
 * still lacks people. The api in `start` is a stand-alone imitation that gives fixed answers and
 * records most questions in `asked`. Small builders make the nodes, `layOutProcess` turns them
 * into steps, and `findUnchosen` then searches these.
 */
import { expect, test } from 'vitest'
import { ApiError } from '@/api/failures'
import type { AssigneeSettings, WflowProcessNode } from './api/wflowProcess'
import { findUnchosen, layOutProcess, type StartDetails } from './processSteps'

const person = (name: string) => ({ id: name, name })
/**
 * Shared by all tests and never emptied, so only its last entry says something about the current
 * test.
 */
const asked: unknown[] = []
const answers = (...names: string[]) => async (question: unknown) => {
  asked.push(question)
  return names.map(person)
}
/**
 * `who` has a person and `where` is empty, which covers form fields with and without an entry.
 */
const start: StartDetails = {
  processDefId: 'p', starter: person('Ann'), deptId: 'd1', record: { who: [person('Ben')], where: [] },
  api: {
    getUserLeader: async (question) => {
      asked.push(question)
      return question.level === 3 ? undefined : person('Lee')
    },
    getUserLeaders: answers('Lee', 'Kim'), getUsersByRoles: answers('Roy'), getLeaderByDepts: answers('Dee'),
    getDeptUsersByRoles: answers('Eve'),
    // "broken" stands for a server that didn't answer and "refused" for one that answered with an
    // error. An id that isn't listed gets an empty list, so no branch is taken.
    getTrueConditions: async ({ conditionNodeId }) => {
      if (conditionNodeId === 'broken') throw new ApiError({ code: 'REQUEST_FAIL', msg: '' })
      if (conditionNodeId === 'refused') throw new ApiError({ code: 500, msg: '操作失败' })
      return ({ one: ['b2'], some: ['b1', 'b3'] } as Record<string, string[]>)[conditionNodeId] ?? []
    },
    listSubProcesses: async () => [{ items: [{ procCode: 's', procName: '采购' }] }],
  },
}

/**
 * Nests the nodes as the server does: `chain(a, b, c)` gives `a` with the child `b`, which has the
 * child `c`.
 */
const chain = (...[first, ...others]: WflowProcessNode[]): WflowProcessNode =>
  others.length ? { ...first, children: chain(...others) } : first
const approval = (id: string, props: AssigneeSettings = {}): WflowProcessNode => ({ id, type: 'APPROVAL', name: id, props: { ...props } })
const roles = [{ id: 'r', name: '会计' }, { id: 'q', name: '出纳' }]

// Each row has the settings, the expected text and people, and, where a request matters, the
// question sent. With "TOP" the level limit must be 0 although `endLevel` is 4. The last row uses
// a name that objects inherit, which must not count as a type.
test.each<[AssigneeSettings, desc: string, people: string[], question?: unknown]>([
  [{ assignedType: 'ASSIGN_USER', assignedUser: [person('Bob')] }, '指定审批人', ['Bob']],
  [{ assignedType: 'ASSIGN_LEADER', assignedDept: [person('Sales')], deptProp: { type: 'ALL' } }, '部门内所有人审批', ['Sales']],
  [
    { assignedType: 'ASSIGN_LEADER', assignedDept: [person('Sales')], deptProp: { type: 'ROLE', roles } }, '部门内角色[会计,出纳]审批', ['Eve'],
    { roleIds: ['r', 'q'], deptIds: ['Sales'] },
  ],
  [{ assignedType: 'ASSIGN_LEADER', assignedDept: [person('Sales')] }, '部门负责人审批', ['Dee'], ['Sales']],
  [{ assignedType: 'SELF' }, '发起人自己审批', ['Ann']],
  [{ assignedType: 'SELF_SELECT' }, '自选审批人', []],
  [
    { assignedType: 'LEADER_TOP', leaderTop: { endCondition: 'TOP', endLevel: 4 } }, '连续多级主管审批', ['Lee', 'Kim'],
    { maxLevel: 0, deptId: 'd1' },
  ],
  [{ assignedType: 'LEADER', leader: { level: 1, skipEmpty: true } }, '直接主管审批', ['Lee'], { level: 1, deptId: 'd1', skipEmpty: true }],
  [{ assignedType: 'LEADER', leader: { level: 3 } }, '第3级主管审批', []],
  [{ assignedType: 'ROLE', role: roles }, '由角色[会计,出纳]审批', ['Roy'], ['r', 'q']],
  [{ assignedType: 'FORM_USER', formUser: 'who' }, '由表单字段内人员审批', ['Ben']],
  [{ assignedType: 'FORM_DEPT', formDept: 'where' }, '由表单部门内主管审批', []],
  [{ assignedType: 'REFUSE' }, '流程此处将被自动驳回', []],
  [{ assignedType: 'constructor' }, '', []],
])('the people of a step with %j', async (settings, desc, people, question) => {
  const [step] = await layOutProcess(approval('a', settings), start)
  expect([step.desc, step.users.map(({ name }) => name)]).toEqual([desc, people])
  // Only one step is laid out in each test, so the last question belongs to it.
  if (question) expect(asked.at(-1)).toEqual(question)
})

/**
 * Each branch has one step where the starter must choose people, with an id such as "one-b2".
 */
const branching = (id: string, type = 'CONDITIONS'): WflowProcessNode => ({
  id, type, name: id, branchs: ['b1', 'b2', 'b3'].map(
    head => ({ id: head, type: 'CONDITION', name: head, children: approval(`${id}-${head}`, { assignedType: 'SELF_SELECT' }) }),
  ),
})

// For "some", the server takes b1 and b3, and the last of them is active. For "none", all branches
// are skipped and the first is active. The "EMPTY" node gives no step, but the steps after it
// still appear.
test('all branches are listed, the skipped ones are marked, and the process goes on after them', async () => {
  const steps = await layOutProcess(chain(
    { id: 'root', type: 'ROOT', name: '发起' }, branching('one'), branching('some', 'INCLUSIVES'), branching('none'),
    branching('all', 'CONCURRENTS'),
    branching('broken'), { id: 'e', type: 'EMPTY' }, { id: 'cc', type: 'CC', props: { assignedUser: [person('Cat')] } },
    { id: 'sub', type: 'SUBPROC', name: '子', props: { subProcCode: 's', staterUser: { type: 'FORM', value: 'where' } } },
  ), start)
  expect(steps.map(({ id, active, branches }) => [id, active, branches?.map(({ skipped }) => skipped)])).toEqual([
    ['root', undefined, undefined], ['one', 'b2', [true, false, true]], ['some', 'b3', [false, true, false]],
    ['none', 'b1', [true, true, true]],
    ['all', 'b1', [false, false, false]], ['broken', undefined, undefined], ['cc', undefined, undefined], ['sub', undefined, undefined],
  ])
  // Without the "EMPTY" node, index 5 is "broken" and index 7 is "sub". The latter shows a
  // placeholder name, because `where` has no person.
  expect([steps[5], steps[7]].map(({ title, desc }) => [title, desc])).toEqual([['broken', '条件解析异常，渲染失败😢'], ['子 [由请选人发起]', '调用子流程 [采购]']])
})

test('the first step where the starter must still choose people is found, with the branches that lead to it', async () => {
  const steps = await layOutProcess(chain(approval('a', { assignedType: 'SELF_SELECT' }), branching('one')), start)
  const people = [person('Ann')]
  expect(findUnchosen(steps, {})).toEqual({ id: 'a', way: {} })
  // "one-b1" needs people although its branch is skipped. Once it has them, the search goes on to
  // b2.
  expect(findUnchosen(steps, { a: people, 'one-b1': people })).toEqual({ id: 'one-b2', way: { one: 'b2' } })
  expect(findUnchosen(steps, { a: people, 'one-b1': people, 'one-b2': people, 'one-b3': people })).toBeUndefined()
  expect(findUnchosen(await layOutProcess(branching('broken'), start), {})).toEqual({ id: 'broken', way: {} })
  // A refusal is an answer, so it doesn't hold the starter up as a missing answer does.
  expect(findUnchosen(await layOutProcess(branching('refused'), start), {})).toBeUndefined()
})
