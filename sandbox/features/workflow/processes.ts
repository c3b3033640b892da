/** The processes: forms that staff have submitted, with the decisions on them and the people who decide next. */
import dayjs from 'dayjs'
import type { WflowOrgEntry } from '../../../src/features/workflow/api/organisation.ts'
import type { FormRecord, WflowFormItem } from '../../../src/features/workflow/api/wflowForm.ts'
import type { WflowProcessNode } from '../../../src/features/workflow/api/wflowProcess.ts'
import type { WflowListItem, WflowProgressRecord } from '../../../src/features/workflow/api/wflowTask.ts'
import { mustBeFilled, simpleRules } from '../../../src/features/workflow/rules.ts'
import { FullAnswer, Refusal, type Call, type Sandbox } from '../../http.ts'
import { sendMessage } from '../../ground/messages.ts'
import { perWorld, type World } from '../../world.ts'
import { colleagueOf, deputyOf, leadersOf, leadersOfDepts, peopleIn, colleaguesWithRoles } from './organisation.ts'
import { findModel, takenBranches, type Model } from './processForms.ts'

export type Task = WflowProgressRecord & {
  taskId: string
  user: WflowOrgEntry
  /** True if the process was sent back after this task. */
  past?: boolean
  /** The id of the task that must be decided first. */
  after?: string
}

export interface Process {
  id: string
  model: Model
  starter: WflowOrgEntry
  /** The starter's department. */
  deptId: string
  record: FormRecord
  /** The people whom somebody has chosen for later steps. The keys are the steps' ids. */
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
    return deptProp?.type === 'ROLE' ? colleaguesWithRoles((deptProp.roles ?? []).map(({ id }) => id), ids) : leadersOfDepts(ids)
  },
  SELF: (_props, { starter }) => [starter],
  LEADER: ({ leader }, { deptId, starter }) => leadersOf(deptId, starter.id).slice(leader!.level! - 1, leader!.level),
  LEADER_TOP: ({ leaderTop }, { deptId, starter }) => leadersOf(deptId, starter.id).slice(0, leaderTop?.endLevel),
  ROLE: ({ role = [] }) => colleaguesWithRoles(role.map(({ id }) => id)),
  FORM_USER: ({ formUser }, { record }) => record[formUser!] as WflowOrgEntry[] ?? [],
  FORM_DEPT: ({ formDept }, { record }) => leadersOfDepts((record[formDept!] as WflowOrgEntry[] ?? []).map(({ id }) => id)),
}

export function peopleOf({ id, type, props = {} }: WflowProcessNode, process: Process) {
  const findByDefault = () => type === 'CC' ? props.assignedUser : byAssignedType[props.assignedType ?? '']?.(props, process)
  const entries = process.chosen[id] ?? findByDefault() ?? []
  const people = entries.flatMap(entry => entry.type === 'dept' ? peopleIn(entry.id) : entry)
  return people.filter((person, index) => people.findIndex(({ id }) => id === person.id) === index)
}

/** Opens the next tasks, and returns whether all steps are done. */
function openNext(world: World, process: Process, node?: WflowProcessNode | null): boolean {
  for (let step = node; step; step = step.children) {
    const branches = step.branchs && takenBranches(step, process.record).map(({ children }) => openNext(world, process, children))
    if (branches?.includes(false)) return false
    if (['APPROVAL', 'TASK', 'CC'].includes(step.type) && !isDone(world, process, step)) return false
    // The starter must submit the process again before it goes on.
    if (step.type === 'ROOT' && process.tasks.some(task => task.nodeId === step.id && isOpen(task))) return false
  }
  return true
}

export const isOpen = ({ finishTime, isFuture }: Task) => !finishTime && !isFuture

/** In the mode "OR", one decision is enough, but people who were added later must all decide. */
function isDone(world: World, process: Process, node: WflowProcessNode) {
  const existing = process.tasks.filter(({ nodeId, past }) => nodeId === node.id && !past)
  const tasks = (existing.length ? existing : openTasks(world, process, node)).filter(({ result }) => result !== 'transfer')
  const isFinished = (task: Task) => Boolean(task.finishTime)
  if (node.props?.mode !== 'OR' || tasks.some(({ after, finishTime }) => after && !finishTime)) return tasks.every(isFinished)
  return tasks.some(isFinished) || !tasks.length
}

let taskCount = 0
export const newTask = (fields: Pick<Task, 'nodeId' | 'name' | 'nodeType' | 'user'> & Partial<Task>): Task =>
  ({ taskId: `t${++taskCount}`, result: null, startTime: now(), finishTime: null, comment: [], ...fields })

function openTasks(world: World, process: Process, node: WflowProcessNode) {
  const isCopy = node.type === 'CC'
  const tasks = peopleOf(node, process).map(user => newTask({
    nodeId: node.id, name: node.name ?? '', nodeType: node.type, approvalMode: String(node.props?.mode ?? 'AND'),
    user: isCopy ? user : deputyOf(world, user), finishTime: isCopy ? now() : null,
  }))
  process.tasks.push(...tasks)
  return tasks
}

export function proceed(world: World, process: Process) {
  if (process.result === 'RUNNING' && openNext(world, process, process.model.process)) endProcess(process, 'PASS')
}

export function endProcess(process: Process, result: Process['result']) {
  Object.assign(process, { result, finishTime: now() })
  closeTasks(process.tasks)
}

export function closeTasks(tasks: Task[]) {
  for (const task of tasks) if (!task.finishTime) Object.assign(task, { isFuture: false, finishTime: now() })
}

export function storeDecision(world: World, process: Process, task: Task, result: string) {
  Object.assign(task, { result, finishTime: now() })
  if (result === 'refuse') return endProcess(process, 'REFUSE')
  if (task.approvalMode === 'OR') closeTasks(process.tasks.filter(other => other.nodeId === task.nodeId && !other.after))
  for (const next of process.tasks) if (next.after === task.taskId) Object.assign(next, { isFuture: false, startTime: now() })
  proceed(world, process)
}

export function checkRecord({ formItems, formConfig }: Model, record: FormRecord) {
  const initialPerms = Object.fromEntries(formItems.flatMap(item => [item, ...item.props?.columns ?? []]).map(({ id, perm }) => [id, perm]))
  const { perms } = simpleRules(formConfig?.rules ?? [], initialPerms)({ record, perms: initialPerms })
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

/** `openBefore` has the tasks that were open before this user's action. */
export function tellPeople(world: World, process: Process, userId: string, openBefore: Task[] = []) {
  const { id, model: { processDefName }, starter, result } = process
  const isOver = result !== 'RUNNING'
  const tasks = result === 'CANCEL' ? openBefore : process.tasks.filter(task => isOpen(task) && !openBefore.includes(task))
  const receivers = new Map(tasks.map(task => [task.user.id, task.nodeId]))
  if (isOver) receivers.set(starter.id, 'root')
  for (const [receiverId, nodeId] of receivers) {
    if (receiverId === userId || !world.users.some(user => user.userId === receiverId)) continue
    sendMessage(world, receiverId, {
      title: `${processDefName}${isOver ? resultTexts[result] : '待处理'}`, content: `${starter.name}提交的${processDefName}`,
      path: `/wflow/instance/instancePreview?instanceId=${id}&nodeId=${nodeId}`,
    })
  }
}

interface SubmittedForm { deptId: string, formData: FormRecord, processUsers?: Process['chosen'] }
export function startProcess(world: World, model: Model, starter: WflowOrgEntry, { deptId, formData, processUsers = {} }: SubmittedForm) {
  const all = processesOf(world)
  const process: Process = {
    id: `${dayjs().format('YYYYMMDD')}${String(all.length + 1).padStart(4, '0')}`,
    model, starter, deptId, record: formData, chosen: processUsers, tasks: [], result: 'RUNNING', startTime: now(), finishTime: null,
  }
  all.unshift(process)
  proceed(world, process)
  return process
}

export const processesOf = perWorld((): Process[] => [])

export const userOf = (id: string): WflowOrgEntry => ({ id, name: colleagueOf(id)!.name, avatar: '', type: 'user' })

function addFirstProcesses(world: World) {
  const begin = (code: string, starter: string, formData: FormRecord) =>
    startProcess(world, findModel(code)!, userOf(starter), { deptId: colleagueOf(starter)!.depts[0], formData, processUsers: {} })
  const agreed = begin('leave', '208', { kind: '年假', span: ['2026-10-08 09:00:00', '2026-10-09 18:00:00'], days: 2, reason: '陪父母体检' })
  storeDecision(world, agreed, agreed.tasks[0], 'agree')
  const refused = begin('leave', '6', { kind: '事假', span: ['2026-11-11 09:00:00', '2026-11-11 18:00:00'], days: 1, reason: '家中装修验收' })
  storeDecision(world, refused, refused.tasks[0], 'refuse')
  begin('leave', '6', { kind: '调休', span: ['2026-12-28 09:00:00', '2026-12-28 18:00:00'], days: 1, reason: '国庆值班调休' })
  begin('expense', '208', { kind: '客户接待', date: '2026-12-18', amount: 1860, purpose: '业主代表座谈会', largeReason: '两场共二十位业主代表' })
  const paid = begin('expense', '209', { kind: '办公用品', date: '2026-12-15', amount: 268.5, purpose: '前台打印纸与硒鼓' })
  storeDecision(world, paid, paid.tasks[0], 'agree')
}

export const resultTexts = { RUNNING: '进行中', PASS: '审批通过', REFUSE: '审批驳回', CANCEL: '已撤销' }
const notInLists = ['Description', 'SignPanel', 'FileUpload', 'ImageUpload']

function abstractsOf({ model: { formItems }, record }: Process) {
  const listed = formItems.filter(({ name }) => !notInLists.includes(name)).slice(0, 4)
  return listed.filter(({ id }) => record[id] !== undefined)
    .map(({ id, title, name }) => ({ id, name: title, type: name, value: record[id] }))
}

function toListItem(process: Process, task?: Task): WflowListItem {
  const { id, model, starter, startTime, finishTime } = process
  return {
    instanceId: id, nodeId: task?.nodeId, processDefName: model.processDefName, owner: starter, staterUser: starter,
    createTime: startTime, formAbstracts: abstractsOf(process),
    result: task && task.nodeType !== 'CC' ? task.result ?? '' : process.result, finishTime: task ? task.finishTime : finishTime,
  }
}

function recordsOf(list: WflowListItem[], { pageNo = '1', pageSize = '10' }: Record<string, string>) {
  const first = (Number(pageNo) - 1) * Number(pageSize)
  return { records: list.slice(first, first + Number(pageSize)), total: list.length }
}

export function processes({ world, get, post }: Sandbox) {
  const all = processesOf(world)
  if (!all.length) addFirstProcesses(world)

  const tasksOf = ({ user }: Call, isWanted: (task: Task, process: Process) => boolean) => all.flatMap(process =>
    process.tasks.filter(task => task.user.id === user.userId && isWanted(task, process)).map(task => toListItem(process, task)))
  const todo = (call: Call) => tasksOf(call, isOpen)
  const submitted = ({ user }: Call) => all.filter(({ starter }) => starter.id === user.userId).map(process => toListItem(process))
  const done = (call: Call) => tasksOf(call, ({ finishTime, taskId, nodeType }) => Boolean(finishTime && taskId) && nodeType !== 'CC')
  const copied = (call: Call) => tasksOf(call, ({ nodeType }) => nodeType === 'CC')

  get('/wflow/process/task/todoList', call => recordsOf(todo(call), call.query))
  get('/wflow/process/task/idoList', call => recordsOf(done(call), call.query))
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
    return new FullAnswer({ data: process.id, msg: '发起成功' })
  })
}
