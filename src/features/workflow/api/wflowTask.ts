import type { WflowOrgEntry } from './organisation'
import { path, request, requestData, requestList, requestPage, requestRecord, type PageRequest, type QuietOption } from '@/api/request'
import { asRecord } from '@/utils/shapes'
import type { FormRecord, WflowFormConfig, WflowFormItem } from './wflowForm'
import type { WflowResource } from './wflowResource'
import { readDesign } from '../designed'

/** A field of the form that is also shown in the lists of processes. */
export interface FormAbstract {
  id: string
  name: string
  type: string
  value: unknown
}

export interface WflowListItem {
  id?: string
  instanceId: string
  nodeId?: string
  processDefName: string
  /** The starter of the process is in `owner` or `staterUser`, depending on the version of the server. */
  owner?: WflowOrgEntry
  staterUser?: WflowOrgEntry
  createTime?: string
  startTime?: string
  formAbstracts?: FormAbstract[]
  /** The decision in a task, or the state of a whole process. */
  result?: string
  /** Some versions of the server use this name for the decision in a task. */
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

export interface WflowProgressRecord {
  nodeId: string
  name: string
  nodeType: string
  /** Who must decide: all people of the step ("AND"), any one of them ("OR"), or all of them in turn ("NEXT"). */
  approvalMode?: string
  user?: WflowOrgEntry
  taskId?: string
  /** Empty while the task is open. */
  result?: string | null
  startTime: string
  finishTime?: string | null
  isFuture?: boolean
  comment?: WflowComment[]
  /** The address of a picture. */
  signature?: string | null
}

export type TaskAction = 'agree' | 'refuse' | 'complete' | 'transfer' | 'recall' | 'afterAdd' | 'cancel' | 'comment'

export interface WflowInstance {
  instanceId: string
  processDefName: string
  staterUser?: WflowOrgEntry
  /** The state as a text for the user. */
  status?: string
  /** The state as a code, such as "RUNNING". */
  result?: string
  finishTime?: string | null
  formItems: WflowFormItem[]
  formConfig?: WflowFormConfig
  formData: FormRecord
  progress?: WflowProgressRecord[]
  /** `alisa` is the text of the action's button. */
  operationPerm?: Partial<Record<TaskAction, { show?: boolean, alisa?: string }>> | null
  externSetting?: { enableCancel?: boolean }
}

export interface LinkedProcess {
  id: string
  name: string
  startUser?: WflowOrgEntry
  createTime?: string
}

const listTasks = (list: string) => ({ pageNum, pageSize }: PageRequest, options?: QuietOption) =>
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

/** `nodeId` is the user's step, which decides what fields they may see and change. */
export const getFormAndProcessProgress = async (instanceId: string, nodeId?: string) =>
  readDesign(await requestRecord<WflowInstance>({ url: path`/wflow/process/progress/${instanceId}/${nodeId || 'null'}` }))

export interface WflowHandleRequest {
  instanceId: string
  /** The id is `null` if a user without a task writes a comment. */
  taskId: string | null
  comment: { text: string, attachments: WflowResource[] }
  formData: FormRecord
  /** The address of a picture. */
  signature: string | null
  action: TaskAction
  updateSign: false
  /** The id of the step to which "recall" sends the process back. */
  targetNode: string | null
  /** The id of the person who takes over ("transfer") or decides next ("afterAdd"). */
  targetUser?: string
  /** The ids of the people who will do the later steps. The keys are the ids of the steps. */
  otherNodeUsers: Record<string, string[]>
}
export const sendTaskAction = (data: WflowHandleRequest) => request({ url: '/wflow/process/task/handler', method: 'post', data })

export interface WflowTaskSettings {
  /** True if the user must sign to agree. */
  enableSign?: boolean
  chooseUsers?: { nodeId: string, nodeName: string, user?: WflowOrgEntry[] }[]
}
export const getTaskNodeSettings = async (taskId: string) =>
  asRecord<WflowTaskSettings>(await requestData({ url: path`/wflow/process/task/settings/${taskId}` }))

export const getEnableRecallNodes = (params: { instanceId: string, taskId: string }) =>
  requestList<{ nodeId: string, nodeName: string }>({ url: '/wflow/process/task/recall/nodes', params, showErrorToast: false })
