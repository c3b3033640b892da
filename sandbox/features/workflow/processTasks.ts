/** A process as those see it who have to do with it, and what they do there. */
import { randomUUID } from 'node:crypto'
import type { WflowFormItem } from '../../../src/features/workflow/api/wflowForm.ts'
import type { WflowHandleRequest, WflowInstance, WflowProgressRecord, WflowTaskSettings } from '../../../src/features/workflow/api/wflowTask.ts'
import { Body, Refusal, type Call, type Sandbox } from '../../http.ts'
import { colleagueOf } from './organisation.ts'
import { allNodes } from './processForms.ts'
import { checkRecord, close, end, finish, isOpen, nextTaskId, now, peopleOf, proceed, processesOf, resultTexts, tellPeople, userOf, type Process, type Task } from './processes.ts'

const nodeOf = (process: Process, id: string) => allNodes(process.model.process).find(node => node.id === id)
const openTasksOf = ({ tasks }: Process, userId: string) => tasks.filter(task => isOpen(task) && task.user.id === userId)

/** Where a task can be sent back to: the starter, and who has decided before. */
function stepsBefore({ tasks }: Process, { nodeId }: Task) {
  const decided = tasks.filter(task => !task.past && task.nodeType !== 'ROOT' && task.nodeId !== nodeId && ['agree', 'complete'].includes(task.result ?? ''))
  return [{ nodeId: 'root', nodeName: '发起人' }, ...new Map(decided.map(task => [task.nodeId, { nodeId: task.nodeId, nodeName: task.name }])).values()]
}

const asReadOnly = ({ props = {}, ...item }: WflowFormItem): WflowFormItem =>
  ({ ...item, perm: 'R', props: { ...props, columns: props.columns?.map(asReadOnly) } })

/** As they began; who has been added waits at the end. */
const inOrder = (tasks: Task[]) => tasks.toSorted((one, other) =>
  Number(one.isFuture ?? false) - Number(other.isFuture ?? false) || one.startTime.localeCompare(other.startTime))

function permsOf(task?: Task): WflowInstance['operationPerm'] {
  const shown = (alisa: string) => ({ show: true, alisa })
  if (!task) return null
  if (task.nodeType === 'ROOT') return { complete: shown('重新提交') }
  return {
    ...task.nodeType === 'TASK' ? { complete: shown('办理完成') } : { refuse: shown('拒绝'), agree: shown('同意') },
    transfer: shown('转交'), recall: shown('退回'), afterAdd: shown('后加签'),
  }
}

function settingsOf(process: Process, task: Task): Required<WflowTaskSettings> {
  const { sign, chooses = [] } = (nodeOf(process, task.nodeId)?.props ?? {}) as { sign?: boolean, chooses?: string[] }
  return {
    enableSign: Boolean(sign),
    chooseUsers: chooses.map(id => nodeOf(process, id)!).map(node => ({ nodeId: node.id, nodeName: node.name ?? '', user: peopleOf(node, process) })),
  }
}

/** What stands in the history without having been anybody's task. */
const note = (process: Process, userId: string, record: Pick<WflowProgressRecord, 'name' | 'nodeType'> & Partial<WflowProgressRecord>) =>
  process.tasks.push({ nodeId: randomUUID(), taskId: '', user: userOf(userId), startTime: now(), finishTime: now(), ...record })

export function processTasks({ world, get, post }: Sandbox) {
  function find({ user }: Call, instanceId: string) {
    const process = processesOf(world).find(({ id }) => id === instanceId)
    if (!process) throw new Refusal('流程不存在')
    if (![process.starter, ...process.tasks.map(task => task.user)].some(({ id }) => id === user.userId)) throw new Refusal('您没有查看该流程的权限')
    return process
  }

  function findTask({ user }: Call, taskId: string | null) {
    const process = processesOf(world).find(({ tasks }) => taskId && tasks.some(task => task.taskId === taskId))
    const task = process?.tasks.find(task => task.taskId === taskId && task.user.id === user.userId)
    if (!process || !task) throw new Refusal('任务不存在')
    if (!isOpen(task)) throw new Refusal('该任务已处理完毕')
    return { process, task }
  }

  get('/wflow/process/progress/:id/:nodeId', (call): WflowInstance => {
    const { user, params } = call
    const process = find(call, params.id)
    const { id, model, starter, record, tasks, finishTime, startTime, result } = process
    const own = openTasksOf(process, user.userId)
    const task = own.find(({ nodeId }) => nodeId === params.nodeId) ?? own[0]
    const isEditable = task?.nodeType === 'ROOT'
    return {
      instanceId: id, processDefName: model.processDefName, staterUser: starter, status: resultTexts[result], result, finishTime,
      formItems: isEditable ? model.formItems : model.formItems.map(asReadOnly),
      formConfig: isEditable ? model.formConfig : {}, formData: record,
      progress: [{ nodeId: 'root', name: '发起流程', nodeType: 'ROOT', user: starter, startTime, finishTime: startTime, comment: [] }, ...inOrder(tasks)],
      operationPerm: permsOf(task), externSetting: { enableCancel: result === 'RUNNING' && starter.id === user.userId },
    }
  })

  get('/wflow/process/task/settings/:taskId', (call) => {
    const { process, task } = findTask(call, call.params.taskId)
    return settingsOf(process, task)
  })
  get('/wflow/process/task/recall/nodes', (call) => {
    const { process, task } = findTask(call, call.query.taskId)
    return stepsBefore(process, task)
  })

  post('/wflow/process/task/handler', (call) => {
    const { user } = call
    const body: WflowHandleRequest = call.body
    const { action, comment: { text, attachments } } = body
    const comment = text || attachments.length
      ? [{ id: randomUUID(), text: text ?? '', attachments, user: userOf(user.userId), createTime: now() }]
      : []
    const done = new Body({ msg: '处理成功' })

    if (action === 'comment') {
      if (!comment.length) throw new Refusal('请填写评论内容')
      note(find(call, body.instanceId), user.userId, { name: '评论', nodeType: 'COMMENT', result: 'comment', comment })
      return done
    }
    if (action === 'cancel') {
      const process = find(call, body.instanceId)
      if (process.result !== 'RUNNING' || process.starter.id !== user.userId) throw new Refusal('该流程不能撤销')
      const waited = process.tasks.filter(isOpen)
      end(process, 'CANCEL')
      tellPeople(world, process, user.userId, waited)
      note(process, user.userId, { name: '撤销流程', nodeType: 'cancel', comment })
      return done
    }

    const { process, task } = findTask(call, body.taskId)
    if (!permsOf(task)?.[action]?.show) throw new Refusal('您不能进行该操作')
    const target = action === 'transfer' || action === 'afterAdd' ? colleagueOf(body.targetUser ?? '') : undefined
    if (['transfer', 'afterAdd'].includes(action) && (!target || target.id === user.userId)) throw new Refusal('请选择其他人员')
    if (action === 'recall' && !stepsBefore(process, task).some(({ nodeId }) => nodeId === body.targetNode)) throw new Refusal('不能退回到该节点')
    const isApproved = action === 'agree' || action === 'complete'
    const { enableSign, chooseUsers } = settingsOf(process, task)
    if (isApproved && enableSign && !body.signature) throw new Refusal('请签字后再提交')

    if (isApproved && task.nodeType === 'ROOT') checkRecord(process.model, body.formData)

    const waited = process.tasks.filter(isOpen)
    task.comment!.push(...comment)
    if (target) {
      const { nodeId, name, nodeType, approvalMode, after } = task
      const theirs: Task = { nodeId, name, nodeType, approvalMode, after, taskId: nextTaskId(), user: userOf(target.id), result: null, startTime: now(), finishTime: null, comment: [] }
      if (action === 'afterAdd') Object.assign(theirs, { after: task.taskId, isFuture: true })
      else {
        Object.assign(task, { result: 'transfer', finishTime: now() })
        for (const added of process.tasks) if (added.after === task.taskId) added.after = theirs.taskId
      }
      process.tasks.push(theirs)
    } else if (action === 'recall') {
      Object.assign(task, { result: 'recall', finishTime: now() })
      const behind = process.tasks.slice(Math.max(0, process.tasks.findIndex(({ nodeId, past }) => nodeId === body.targetNode && !past)))
      close(behind)
      for (const other of behind) other.past = true
      if (body.targetNode === 'root') {
        process.tasks.push({ nodeId: 'root', name: '修改申请', nodeType: 'ROOT', taskId: nextTaskId(), user: process.starter, result: null, startTime: now(), finishTime: null, comment: [] })
      }
      proceed(world, process)
    } else {
      if (isApproved) {
        task.signature = body.signature
        if (task.nodeType === 'ROOT') process.record = body.formData
        for (const { nodeId } of chooseUsers) {
          const ids = body.otherNodeUsers[nodeId] ?? []
          if (ids.length) process.chosen[nodeId] = ids.filter(colleagueOf).map(userOf)
        }
      }
      finish(world, process, task, action)
    }
    tellPeople(world, process, user.userId, waited)
    return done
  })
}
