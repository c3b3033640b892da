/** Processes that run: who started them, whose turn it is and what they decided. */
import dayjs from 'dayjs'
import type { WflowOrgEntry } from '../../../src/features/workflow/api/organisation.ts'
import type { FormRecord, WflowFormItem } from '../../../src/features/workflow/api/wflowForm.ts'
import type { WflowProcessNode } from '../../../src/features/workflow/api/wflowProcess.ts'
import type { WflowListItem, WflowProgressRecord } from '../../../src/features/workflow/api/wflowTask.ts'
import { mustBeFilled, simpleRules } from '../../../src/features/workflow/rules.ts'
import { Body, Refusal, type Call, type Sandbox } from '../../http.ts'
import { sendMessage } from '../../ground/messages.ts'
import { perWorld, type World } from '../../world.ts'
import { colleagueOf, deputyOf, leadersOf, leadersOfDepts, peopleIn, withRoles } from './organisation.ts'
import { findModel, takenBranches, type Model } from './processForms.ts'

export type Task = WflowProgressRecord & {
  taskId: string
  user: WflowOrgEntry
  /** The process has been sent back behind it: it is only history. */
  past?: boolean
  /** Somebody was added behind the task with this id: theirs opens with its decision. */
  after?: string
}

export interface Process {
  id: string
  model: Model
  starter: WflowOrgEntry
  deptId: string
  record: FormRecord
  /** Whom the starter chose, by node. */
  chosen: Record<string, WflowOrgEntry[]>
  tasks: Task[]
  result: 'RUNNING' | 'PASS' | 'REFUSE' | 'CANCEL'
  startTime: string
  finishTime: string | null
}

export const now = () => dayjs().format('YYYY-MM-DD HH:mm:ss')

const byAssignedType: Record<string, (props: NonNullable<WflowProcessNode['props']>, process: Process) => WflowOrgEntry[]> = {
  ASSIGN_USER: ({ assignedUser }) => assignedUser ?? [],
  ASSIGN_LEADER({ assignedDept = [], deptProp }) {
    const ids = assignedDept.map(({ id }) => id)
    if (deptProp?.type === 'ALL') return ids.flatMap(peopleIn)
    return deptProp?.type === 'ROLE' ? withRoles((deptProp.roles ?? []).map(({ id }) => id), ids) : leadersOfDepts(ids)
  },
  SELF: (_props, { starter }) => [starter],
  LEADER: ({ leader }, { deptId, starter }) => leadersOf(deptId, starter.id).slice(leader!.level! - 1, leader!.level),
  LEADER_TOP: ({ leaderTop }, { deptId, starter }) => leadersOf(deptId, starter.id).slice(0, leaderTop?.endLevel),
  ROLE: ({ role = [] }) => withRoles(role.map(({ id }) => id)),
  FORM_USER: ({ formUser }, { record }) => record[formUser!] as WflowOrgEntry[] ?? [],
  FORM_DEPT: ({ formDept }, { record }) => leadersOfDepts((record[formDept!] as WflowOrgEntry[] ?? []).map(({ id }) => id)),
}

/** Who stands in a step: whom the starter chose, or whom the process names. */
export function peopleOf({ id, type, props = {} }: WflowProcessNode, process: Process) {
  const entries = process.chosen[id] ?? (type === 'CC' ? props.assignedUser : byAssignedType[props.assignedType ?? '']?.(props, process)) ?? []
  const people = entries.flatMap(entry => entry.type === 'dept' ? peopleIn(entry.id) : entry)
  return people.filter((person, place) => people.findIndex(({ id }) => id === person.id) === place)
}

/** Opens what comes next in a chain of steps. True says that the whole chain has been gone through. */
function goOn(world: World, process: Process, node?: WflowProcessNode | null): boolean {
  for (let step = node; step; step = step.children) {
    const branches = step.branchs && takenBranches(step, process.record).map(({ children }) => goOn(world, process, children))
    if (branches?.includes(false)) return false
    if (['APPROVAL', 'TASK', 'CC'].includes(step.type) && !isDone(world, process, step)) return false
    // Sent back to whoever started it.
    if (step.type === 'ROOT' && process.tasks.some(task => task.nodeId === step.id && isOpen(task))) return false
  }
  return true
}

export const isOpen = ({ finishTime, isFuture }: Task) => !finishTime && !isFuture

function isDone(world: World, process: Process, node: WflowProcessNode) {
  const known = process.tasks.filter(({ nodeId, past }) => nodeId === node.id && !past)
  const tasks = (known.length ? known : openTasks(world, process, node)).filter(({ result }) => result !== 'transfer')
  const isFinished = (task: Task) => Boolean(task.finishTime)
  if (node.props?.mode !== 'OR' || tasks.some(({ after, finishTime }) => after && !finishTime)) return tasks.every(isFinished)
  return tasks.some(isFinished) || !tasks.length
}

let taskCount = 0
export const nextTaskId = () => `t${++taskCount}`
/** A copy needs nobody's answer. */
function openTasks(world: World, process: Process, node: WflowProcessNode) {
  const tasks = peopleOf(node, process).map((user): Task => ({
    taskId: nextTaskId(), nodeId: node.id, name: node.name ?? '', nodeType: node.type, approvalMode: String(node.props?.mode ?? 'AND'),
    user: node.type === 'CC' ? user : deputyOf(world, user), result: null, startTime: now(), finishTime: node.type === 'CC' ? now() : null, comment: [],
  }))
  process.tasks.push(...tasks)
  return tasks
}

/** What is open after this, and whether it is over. */
export function proceed(world: World, process: Process) {
  if (process.result === 'RUNNING' && goOn(world, process, process.model.process)) end(process, 'PASS')
}

export function end(process: Process, result: Process['result']) {
  Object.assign(process, { result, finishTime: now() })
  close(process.tasks)
}

/** Nobody needs to decide on these any more. */
export function close(tasks: Task[]) {
  for (const task of tasks) if (!task.finishTime) Object.assign(task, { isFuture: false, finishTime: now() })
}

/** Somebody's decision. Where one is enough, the others' tasks are over with it. */
export function finish(world: World, process: Process, task: Task, result: string) {
  Object.assign(task, { result, finishTime: now() })
  if (result === 'refuse') return end(process, 'REFUSE')
  if (task.approvalMode === 'OR') close(process.tasks.filter(other => other.nodeId === task.nodeId && !other.after))
  for (const added of process.tasks) if (added.after === task.taskId) Object.assign(added, { isFuture: false, startTime: now() })
  proceed(world, process)
}

/** What must be filled in once the form's rules have had their say, in every row of a table too. */
export function checkRecord({ formItems, formConfig }: Model, record: FormRecord) {
  const first = Object.fromEntries(formItems.flatMap(item => [item, ...item.props?.columns ?? []]).map(({ id, perm }) => [id, perm]))
  const { perms } = simpleRules(formConfig?.rules ?? [], first)({ record, perms: first })
  const isEmpty = (value: unknown) => value === undefined || value === null || value === '' || (Array.isArray(value) && !value.length)
  function check(items: WflowFormItem[], values: FormRecord) {
    for (const item of items) {
      const { id, title, props = {} } = item
      if (mustBeFilled({ ...item, perm: perms[id] }) && isEmpty(values[id])) throw new Refusal(`请填写${title}`)
      if (props.columns) for (const row of values[id] as FormRecord[] ?? []) check(props.columns, row ?? {})
    }
  }
  check(formItems, record)
}

/** Those whose turn it is hear of it, as does everybody concerned when it is over. `waited` are the tasks that were open before. */
export function tellPeople(world: World, process: Process, by: string, waited: Task[] = []) {
  const { id, model: { processDefName }, starter, result } = process
  const isOver = result !== 'RUNNING'
  const tasks = result === 'CANCEL' ? waited : process.tasks.filter(task => isOpen(task) && !waited.includes(task))
  for (const [userId, nodeId] of new Map([...tasks.map(task => [task.user.id, task.nodeId] as const), ...isOver ? [[starter.id, 'root'] as const] : []])) {
    if (userId === by || !world.users.some(user => user.userId === userId)) continue
    sendMessage(world, userId, {
      title: `${processDefName}${isOver ? resultTexts[result] : '待处理'}`, content: `${starter.name}提交的${processDefName}`,
      path: `/wflow/instance/instancePreview?instanceId=${id}&nodeId=${nodeId}`,
    })
  }
}

interface Order { deptId: string, formData: FormRecord, processUsers?: Process['chosen'] }
export function startProcess(world: World, model: Model, starter: WflowOrgEntry, { deptId, formData, processUsers = {} }: Order) {
  const all = processesOf(world)
  const process: Process = {
    id: `${dayjs().format('YYYYMMDD')}${String(all.length + 1).padStart(4, '0')}`, model, starter, deptId, record: formData, chosen: processUsers,
    tasks: [], result: 'RUNNING', startTime: now(), finishTime: null,
  }
  all.unshift(process)
  proceed(world, process)
  return process
}

/** The latest one first. */
export const processesOf = perWorld((): Process[] => [])

export const userOf = (id: string): WflowOrgEntry => ({ id, name: colleagueOf(id)!.name, avatar: '', type: 'user' })

/** What colleagues have asked for before. */
function seed(world: World) {
  const begin = (code: string, starter: string, formData: FormRecord) =>
    startProcess(world, findModel(code)!, userOf(starter), { deptId: colleagueOf(starter)!.depts[0], formData, processUsers: {} })
  const agreed = begin('leave', '208', { kind: '年假', span: ['2026-10-08 09:00:00', '2026-10-09 18:00:00'], days: 2, reason: '陪父母体检' })
  finish(world, agreed, agreed.tasks[0], 'agree')
  const refused = begin('leave', '6', { kind: '事假', span: ['2026-11-11 09:00:00', '2026-11-11 18:00:00'], days: 1, reason: '家中装修验收' })
  finish(world, refused, refused.tasks[0], 'refuse')
  begin('leave', '6', { kind: '调休', span: ['2026-12-28 09:00:00', '2026-12-28 18:00:00'], days: 1, reason: '国庆值班调休' })
  begin('expense', '208', { kind: '客户接待', date: '2026-12-18', amount: 1860, purpose: '业主代表座谈会', largeReason: '两场共二十位业主代表' })
  const paid = begin('expense', '209', { kind: '办公用品', date: '2026-12-15', amount: 268.5, purpose: '前台打印纸与硒鼓' })
  finish(world, paid, paid.tasks[0], 'agree')
}

export const resultTexts = { RUNNING: '进行中', PASS: '审批通过', REFUSE: '审批驳回', CANCEL: '已撤销' }
const titles = ({ model: { formItems } }: Process) => formItems.filter(({ name }) => !['Description', 'SignPanel', 'FileUpload', 'ImageUpload'].includes(name))

function listed(process: Process, task?: Task): WflowListItem {
  const { id, model, starter, startTime, finishTime, record } = process
  return {
    instanceId: id, nodeId: task?.nodeId, processDefName: model.processDefName, owner: starter, staterUser: starter, createTime: startTime,
    formAbstracts: titles(process).slice(0, 4).flatMap(item => record[item.id] === undefined ? [] : { id: item.id, name: item.title, type: item.name, value: record[item.id] }),
    result: task && task.nodeType !== 'CC' ? task.result ?? '' : process.result, finishTime: task ? task.finishTime : finishTime,
  }
}

function recordsOf(list: WflowListItem[], { pageNo = '1', pageSize = '10' }: Record<string, string>) {
  const first = (Number(pageNo) - 1) * Number(pageSize)
  return { records: list.slice(first, first + Number(pageSize)), total: list.length }
}

export function processes({ world, get, post }: Sandbox) {
  const all = processesOf(world)
  if (!all.length) seed(world)

  const tasksOf = ({ user }: Call, fits: (task: Task, process: Process) => boolean) => all.flatMap(process =>
    process.tasks.filter(task => task.user.id === user.userId && fits(task, process)).map(task => listed(process, task)))
  const todo = (call: Call) => tasksOf(call, isOpen)
  const submitted = ({ user }: Call) => all.filter(({ starter }) => starter.id === user.userId).map(process => listed(process))
  const copied = (call: Call) => tasksOf(call, ({ nodeType }) => nodeType === 'CC')

  get('/wflow/process/task/todoList', call => recordsOf(todo(call), call.query))
  get('/wflow/process/task/idoList', call => recordsOf(tasksOf(call, task => Boolean(task.finishTime && task.taskId) && task.nodeType !== 'CC'), call.query))
  get('/wflow/process/mySubmitted', call => recordsOf(submitted(call), call.query))
  get('/wflow/process/ccMe', call => recordsOf(copied(call), call.query))
  get('/wflow/process/instance/count', call => ({ todo: todo(call).length, mySubmited: submitted(call).length, cc: copied(call).length }))

  post('/wflow/process/start/:id', ({ user, params, body }) => {
    const model = findModel(params.id)
    if (!model) throw new Refusal('该流程还未发布')
    if (!colleagueOf(user.userId)?.depts.includes(body.deptId)) throw new Refusal('请选择您所在的部门')
    checkRecord(model, body.formData)
    const process = startProcess(world, model, userOf(user.userId), body)
    tellPeople(world, process, user.userId)
    return new Body({ data: process.id, msg: '发起成功' })
  })
}
