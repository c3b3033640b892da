/** Processes that run: what waits for the user, what they have started, and how far it is. */
import type { WflowOrgEntry } from './organisation'
import { path, request, requestData, requestList, requestPage, requestRecord, type PageRequest, type Quietly } from '@/api/request'
import { asRecord } from '@/utils/shapes'
import type { FormRecord, WflowFormConfig, WflowFormItem } from './wflowForm'
import type { WflowResource } from './wflowResource'
import { readDesign } from '../designed'

/** A field's value among those that a list shows of a form. */
export interface FormAbstract {
  id: string
  name: string
  type: string
  value: unknown
}

export interface WflowListItem {
  /** Only of a process as a whole. */
  id?: string
  instanceId: string
  nodeId?: string
  processDefName: string
  /** Who started it, under either name. */
  owner?: WflowOrgEntry
  staterUser?: WflowOrgEntry
  createTime?: string
  startTime?: string
  formAbstracts?: FormAbstract[]
  /** Of a decided task what was decided; of a whole process how it stands. */
  result?: string
  taskResult?: string
  finishTime?: string | null
  isFuture?: boolean
}

export interface WflowComment {
  id: string
  text?: string
  user: WflowOrgEntry
  attachments?: WflowResource[]
  createTime: string
}

/** A task of a process, done, open or still ahead. */
export interface WflowProgressRecord {
  nodeId: string
  name: string
  nodeType: string
  /** All must decide ("AND"), one ("OR"), or one after another ("NEXT"). */
  approvalMode?: string
  user?: WflowOrgEntry
  taskId?: string
  /** None while it is open. */
  result?: string | null
  startTime: string
  finishTime?: string | null
  isFuture?: boolean
  comment?: WflowComment[]
  /** The address of its picture. */
  signature?: string | null
}

export type TaskAction = 'agree' | 'refuse' | 'complete' | 'transfer' | 'recall' | 'afterAdd' | 'cancel' | 'comment'

export interface WflowInstance {
  instanceId: string
  processDefName: string
  staterUser?: WflowOrgEntry
  /** Both say how it stands, as a text and as a code. */
  status?: string
  result?: string
  finishTime?: string | null
  formItems: WflowFormItem[]
  formConfig?: WflowFormConfig
  formData: FormRecord
  progress?: WflowProgressRecord[]
  /** What the user may do, and what its button says. */
  operationPerm?: Partial<Record<TaskAction, { show?: boolean, alisa?: string }>> | null
  externSetting?: { enableCancel?: boolean }
}

/** A process that a form refers to, as it was when it was chosen. */
export interface LinkedProcess {
  id: string
  name: string
  startUser?: WflowOrgEntry
  createTime?: string
}

const listTasks = (list: string) => ({ pageNum, pageSize }: PageRequest, options?: Quietly) =>
  requestPage<WflowListItem>({ url: `/wflow/process/${list}`, params: { pageNo: pageNum, pageSize, code: '' }, ...options })

export const getUserTodoList = listTasks('task/todoList')
export const getIdoList = listTasks('task/idoList')
export async function getUserSubmittedList(page: PageRequest) {
  const { rows, ...answer } = await listTasks('mySubmitted')(page)
  return { ...answer, rows: rows.map(row => ({ ...row, id: row.instanceId })) }
}
export const getCcMeList = listTasks('ccMe')

export interface TaskCounts {
  todo: number
  mySubmited: number
  cc: number
}
export const countTasks = () => requestRecord<TaskCounts>({ url: '/wflow/process/instance/count', showErrorToast: false })

/** A process with its form, as the user may see it in one of its steps. */
export const getFormAndProcessProgress = async (instanceId: string, nodeId?: string) =>
  readDesign(await requestRecord<WflowInstance>({ url: path`/wflow/process/progress/${instanceId}/${nodeId || 'null'}` }))

export interface WflowHandleRequest {
  instanceId: string
  /** None for a comment of somebody who has nothing to decide. */
  taskId: string | null
  comment: { text: string, attachments: WflowResource[] }
  formData: FormRecord
  /** The address of its picture. */
  signature: string | null
  action: TaskAction
  updateSign: false
  /** Where "recall" leads. */
  targetNode: string | null
  /** Whom "transfer" and "afterAdd" name. */
  targetUser?: string
  /** Ids of those who were chosen for later steps, by node. */
  otherNodeUsers: Record<string, string[]>
}
export const approvalTask = (data: WflowHandleRequest) => request({ url: '/wflow/process/task/handler', method: 'post', data })

export interface WflowTaskSettings {
  /** Whoever agrees must sign. */
  enableSign?: boolean
  /** Later steps whose people are chosen with this task. */
  chooseUsers?: { nodeId: string, nodeName: string, user?: WflowOrgEntry[] }[]
}
/** None where a step asks for nothing more. */
export const getTaskNodeSettings = async (taskId: string) =>
  asRecord<WflowTaskSettings>(await requestData({ url: path`/wflow/process/task/settings/${taskId}` }))

/** The steps to which a task can send its process back. */
export const getEnableRecallNodes = (params: { instanceId: string, taskId: string }) =>
  requestList<{ nodeId: string, nodeName: string }>({ url: '/wflow/process/task/recall/nodes', params, showErrorToast: false })
