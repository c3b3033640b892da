/*
 * Shows a process to the people involved and carries out what they do with their tasks. One
 * endpoint receives the actions and passes them on as a comment, a cancellation or a decision on a
 * task. Each path first finds the process or the user's open task, which also checks access, and
 * tests the request before it changes anything. The process objects in the world's list are
 * changed in place, while answers use copies of form fields and a sorted copy of the tasks.
 */
import { randomUUID } from 'node:crypto'
import type { WflowFormItem } from '../../../src/features/workflow/api/wflowForm.ts'
import type {
  WflowComment, WflowHandleRequest, WflowInstance, WflowProgressRecord, WflowTaskSettings,
} from '../../../src/features/workflow/api/wflowTask.ts'
import { FullAnswer, Refusal, type Call, type Sandbox } from '../../http.ts'
import { colleagueOf } from './organisation.ts'
import { allNodes } from './processForms.ts'
import {
  checkRecord, closeTasks, endProcess, isOpen, newTask, now, peopleOf, proceed, processesOf, resultTexts, storeDecision, tellPeople,
  userOf, type Process,
  type Task,
} from './processes.ts'

const findNode = (process: Process, id: string) => allNodes(process.model.process).find(node => node.id === id)
/**
 * The result is a list because concurrent branches can give one user several open tasks.
 */
const openTasksOf = ({ tasks }: Process, userId: string) => tasks.filter(task => isOpen(task) && task.user.id === userId)

/**
 * Lists the steps to which the current task can be sent back. For the finance review of an
 * expense, these are the start and the approval by the leader. Withdrawn approvals (`past`) don't
 * count, nor do those of the current step.
 */
function listStepsBefore({ tasks }: Process, current: Task) {
  const isApproved = ({ past, nodeType, result }: Task) => !past && nodeType !== 'ROOT' && ['agree', 'complete'].includes(result ?? '')
  const approved = tasks.filter(task => isApproved(task) && task.nodeId !== current.nodeId)
  // The map keeps one entry for each node, even if several people approved it.
  const steps = new Map(approved.map(({ nodeId, name }) => [nodeId, name]))
  return [['root', '发起人'], ...steps].map(([nodeId, nodeName]) => ({ nodeId, nodeName }))
}

/**
 * The columns of a table are fields too, so they are converted in the same way. Copies are
 * necessary because the models are shared by all processes.
 */
const asReadOnly = ({ props = {}, ...item }: WflowFormItem): WflowFormItem =>
  ({ ...item, perm: 'R', props: { ...props, columns: props.columns?.map(asReadOnly) } })

/**
 * Future tasks come last, and the others are sorted by their start time as text. `toSorted` leaves
 * `process.tasks` in its own order, which `sendBack` relies on.
 */
const inOrder = (tasks: Task[]) => tasks.toSorted((one, other) =>
  Number(one.isFuture ?? false) - Number(other.isFuture ?? false) || one.startTime.localeCompare(other.startTime))

/**
 * The app gets this table to show its buttons, and `decide` checks actions against it, so an entry
 * added here also allows the action. Someone without an open task gets null, and the starter who
 * has to correct the form can only submit it again.
 */
function permsOf(task?: Task): WflowInstance['operationPerm'] {
  const shown = (alisa: string) => ({ show: true, alisa })
  if (!task) return null
  if (task.nodeType === 'ROOT') return { complete: shown('重新提交') }
  return {
    ...task.nodeType === 'TASK' ? { complete: shown('办理完成') } : { refuse: shown('拒绝'), agree: shown('同意') },
    transfer: shown('转交'), recall: shown('退回'), afterAdd: shown('后加签'),
  }
}

/**
 * Tells whether the task needs a signature, and for which later steps its user chooses the people.
 * `approve` uses the same list to decide which choices it accepts.
 */
function settingsOf(process: Process, task: Task): Required<WflowTaskSettings> {
  const { sign, chooses = [] } = (findNode(process, task.nodeId)?.props ?? {}) as { sign?: boolean, chooses?: string[] }
  // The `!` relies on each id in `chooses` naming a node of the same model.
  const nodes = chooses.map(id => findNode(process, id)!)
  return {
    enableSign: Boolean(sign),
    chooseUsers: nodes.map(node => ({ nodeId: node.id, nodeName: node.name ?? '', user: peopleOf(node, process) })),
  }
}

/**
 * Adds a finished entry that nobody has to act on. The random `nodeId` keeps it from being taken
 * for a step of the model, and `record` comes last so that its values replace the defaults.
 */
const addToHistory = (
  process: Process, userId: string, record: Pick<WflowProgressRecord, 'name' | 'nodeType'> & Partial<WflowProgressRecord>,
) => process.tasks.push({ nodeId: randomUUID(), taskId: '', user: userOf(userId), startTime: now(), finishTime: now(), ...record })

/**
 * Gives an empty list if there is neither text nor an attachment. `addComment` refuses that, while
 * other actions simply go on without a comment.
 */
function commentsIn({ comment: { text, attachments } }: WflowHandleRequest, userId: string): WflowComment[] {
  if (!text && !attachments.length) return []
  return [{ id: randomUUID(), text: text ?? '', attachments, user: userOf(userId), createTime: now() }]
}

export function processTasks({ world, get, post }: Sandbox) {
  function findProcess({ user }: Call, instanceId: string) {
    const process = processesOf(world).find(({ id }) => id === instanceId)
    if (!process) throw new Refusal('流程不存在')
    // Everyone with an entry in the process can view it, also after their task is finished or was
    // withdrawn.
    const people = [process.starter, ...process.tasks.map(task => task.user)]
    if (!people.some(({ id }) => id === user.userId)) throw new Refusal('您没有查看该流程的权限')
    return process
  }

  function findTask({ user }: Call, taskId: string | null) {
    // The test of `taskId` makes a missing id find nothing.
    const process = processesOf(world).find(({ tasks }) => taskId && tasks.some(task => task.taskId === taskId))
    // A task of someone else gets the same refusal as one that doesn't exist.
    const task = process?.tasks.find(task => task.taskId === taskId && task.user.id === user.userId)
    if (!process || !task) throw new Refusal('任务不存在')
    // A repeated request therefore can't decide a task twice.
    if (!isOpen(task)) throw new Refusal('该任务已处理完毕')
    return { process, task }
  }

  get('/wflow/process/progress/:id/:nodeId', (call): WflowInstance => {
    const { user, params } = call
    const process = findProcess(call, params.id)
    const { id, model, starter, record, tasks, finishTime, startTime, result } = process
    const openTasks = openTasksOf(process, user.userId)
    // If the task asked for is no longer open, the user's first open task takes its place. It
    // stays undefined if there is none.
    const task = openTasks.find(({ nodeId }) => nodeId === params.nodeId) ?? openTasks[0]
    // If the process was sent back to the person who started it, this person can change the form.
    const isEditable = task?.nodeType === 'ROOT'
    // This entry is made from the process for the answer only and is not added to `tasks`.
    const start = { nodeId: 'root', name: '发起流程', nodeType: 'ROOT', user: starter, startTime, finishTime: startTime, comment: [] }
    return {
      instanceId: id, processDefName: model.processDefName, staterUser: starter, status: resultTexts[result], result, finishTime,
      formItems: isEditable ? model.formItems : model.formItems.map(asReadOnly),
      formConfig: isEditable ? model.formConfig : {}, formData: record, progress: [start, ...inOrder(tasks)],
      operationPerm: permsOf(task), externSetting: { enableCancel: result === 'RUNNING' && starter.id === user.userId },
    }
  })

  get('/wflow/process/task/settings/:taskId', (call) => {
    const { process, task } = findTask(call, call.params.taskId)
    return settingsOf(process, task)
  })
  get('/wflow/process/task/recall/nodes', (call) => {
    const { process, task } = findTask(call, call.query.taskId)
    return listStepsBefore(process, task)
  })

  // A comment needs access to the process but no open task, and it is also possible after the
  // process has ended.
  function addComment(call: Call, body: WflowHandleRequest) {
    const { userId } = call.user
    const comment = commentsIn(body, userId)
    if (!comment.length) throw new Refusal('请填写评论内容')
    addToHistory(findProcess(call, body.instanceId), userId, { name: '评论', nodeType: 'COMMENT', result: 'comment', comment })
  }

  function cancelProcess(call: Call, body: WflowHandleRequest) {
    const { userId } = call.user
    const process = findProcess(call, body.instanceId)
    // The progress answer sets `enableCancel` by the same condition, so keep the two in step.
    if (process.result !== 'RUNNING' || process.starter.id !== userId) throw new Refusal('该流程不能撤销')
    // Collected before the process ends, because `tellPeople` needs the tasks that were open until
    // now.
    const openBefore = process.tasks.filter(isOpen)
    endProcess(process, 'CANCEL')
    tellPeople(world, process, userId, openBefore)
    addToHistory(process, userId, { name: '撤销流程', nodeType: 'cancel', comment: commentsIn(body, userId) })
  }

  /** With the action "afterAdd", the user keeps the task, and the colleague decides after the user. */
  function involveColleague(process: Process, task: Task, { action, targetUser = '' }: WflowHandleRequest) {
    const { nodeId, name, nodeType, approvalMode, after, taskId } = task
    // The new task takes over the place of the old one in the process, including the task it
    // follows, unless the next line sets another.
    const added = newTask({ nodeId, name, nodeType, approvalMode, after, user: userOf(targetUser) })
    if (action === 'afterAdd') Object.assign(added, { after: taskId, isFuture: true })
    else {
      Object.assign(task, { result: 'transfer', finishTime: now() })
      // Tasks that were waiting for the transferred one now wait for its replacement. If A has
      // added B and then transfers to C, B follows C; otherwise B would still refer to the task
      // that A has given away.
      for (const other of process.tasks) if (other.after === taskId) other.after = added.taskId
    }
    process.tasks.push(added)
  }

  function sendBack(process: Process, task: Task, { targetNode }: WflowHandleRequest) {
    Object.assign(task, { result: 'recall', finishTime: now() })
    const first = process.tasks.findIndex(({ nodeId, past }) => nodeId === targetNode && !past)
    // The start may have no entry in `tasks`, and `findIndex` then gives -1. `Math.max` turns this
    // into 0, so all tasks are undone; `slice(-1)` would take only the last one.
    const undone = process.tasks.slice(Math.max(0, first))
    closeTasks(undone)
    // Marked tasks no longer count as approved in `listStepsBefore`, and a later return to the
    // same step skips them.
    for (const other of undone) other.past = true
    // A task of type 'ROOT' is what makes the form editable for the starter.
    if (targetNode === 'root') process.tasks.push(newTask({ nodeId: 'root', name: '修改申请', nodeType: 'ROOT', user: process.starter }))
    proceed(world, process)
  }

  /** Stores what the user has entered to approve a task: the signature, the changed form, and the people for later steps. */
  function approve(process: Process, task: Task, { signature, formData, otherNodeUsers }: WflowHandleRequest) {
    task.signature = signature
    // Only the starter's new submission replaces the form. Data sent with other approvals is
    // ignored.
    if (task.nodeType === 'ROOT') process.record = formData
    for (const { nodeId } of settingsOf(process, task).chooseUsers) {
      const ids = otherNodeUsers[nodeId] ?? []
      // An empty choice keeps the earlier one, and ids that belong to no colleague are left out.
      if (ids.length) process.chosen[nodeId] = ids.filter(colleagueOf).map(userOf)
    }
  }

  // All checks come before the first change, so a refused request leaves the process as it was.
  function decide(call: Call, body: WflowHandleRequest) {
    const { userId } = call.user
    const { action, targetUser = '', targetNode, signature } = body
    const { process, task } = findTask(call, body.taskId)
    const isApproval = action === 'agree' || action === 'complete'
    const needsColleague = action === 'transfer' || action === 'afterAdd'

    // Unknown actions have no entry in the table and end here too.
    if (!permsOf(task)?.[action]?.show) throw new Refusal('您不能进行该操作')
    if (needsColleague && (!colleagueOf(targetUser) || targetUser === userId)) throw new Refusal('请选择其他人员')
    if (action === 'recall' && !listStepsBefore(process, task).some(({ nodeId }) => nodeId === targetNode)) {
      throw new Refusal('不能退回到该节点')
    }
    // Only an approval needs the signature; a refusal goes through without it.
    if (isApproval && settingsOf(process, task).enableSign && !signature) throw new Refusal('请签字后再提交')
    if (isApproval && task.nodeType === 'ROOT') checkRecord(process.model, body.formData)

    const openBefore = process.tasks.filter(isOpen)
    // The `!` relies on the task already having its list of comments.
    task.comment!.push(...commentsIn(body, userId))
    if (needsColleague) involveColleague(process, task, body)
    else if (action === 'recall') sendBack(process, task, body)
    else {
      // This must come before `storeDecision`, so that the changed form and the chosen people are
      // in place when the process moves on.
      if (isApproval) approve(process, task, body)
      storeDecision(world, process, task, action)
    }
    tellPeople(world, process, userId, openBefore)
  }

  post('/wflow/process/task/handler', (call) => {
    const body: WflowHandleRequest = call.body
    // These two actions work on the process as a whole. The others need an open task of the user,
    // which `decide` looks up.
    if (body.action === 'comment') addComment(call, body)
    else if (body.action === 'cancel') cancelProcess(call, body)
    else decide(call, body)
    return new FullAnswer({ msg: '处理成功' })
  })
}
