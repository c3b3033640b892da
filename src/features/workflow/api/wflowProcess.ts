import type { WflowOrgEntry } from './organisation'
import { requestData, requestList } from '@/api/request'
import type { FormRecord } from './wflowForm'

interface Named { id: string, name: string }

export interface AssigneeSettings {
  assignedType?: string
  assignedUser?: WflowOrgEntry[]
  assignedDept?: WflowOrgEntry[]
  deptProp?: { type?: string, roles?: Named[] }
  selfSelect?: { multiple?: boolean }
  leaderTop?: { endCondition?: string, endLevel?: number, skipEmpty?: boolean }
  leader?: { level?: number, skipEmpty?: boolean }
  role?: Named[]
  /** The id of the form's field that contains the people. */
  formUser?: string
  /** The id of the form's field that contains the departments. */
  formDept?: string
}

/** `children` holds the next step, not a list. */
export interface WflowProcessNode {
  id: string
  /**
   * For example "APPROVAL", "CC", or "EMPTY" if nobody has anything to do. Steps with branches are "CONDITIONS", "INCLUSIVES" and
   * "CONCURRENTS".
   */
  type: string
  name?: string
  props?: AssigneeSettings & {
    /** True if the starter may add people who get a copy. */
    shouldAdd?: boolean
    /** Who starts the subprocess: "ROOT" is the starter of the main process, "FORM" a person from a field of the form. */
    staterUser?: { type?: string, value?: string | WflowOrgEntry }
    subProcCode?: string
    [setting: string]: unknown
  }
  children?: WflowProcessNode | null
  branchs?: WflowProcessNode[]
}

const url = '/wflow/process/step'

export const getUserLeader = (params: { level?: number, deptId: string, skipEmpty?: boolean }) =>
  requestData<WflowOrgEntry>({ url: `${url}/leader/level`, params })
/** `maxLevel` 0 means no limit. */
export const getUserLeaders = (params: { maxLevel?: number, deptId: string, skipEmpty?: boolean }) =>
  requestList<WflowOrgEntry>({ url: `${url}/leader/to/level`, params })
export const getUsersByRoles = (data: string[]) => requestList<WflowOrgEntry>({ url: `${url}/userByRoles`, method: 'post', data })
export const getLeaderByDepts = (data: string[]) => requestList<WflowOrgEntry>({ url: `${url}/deptLeader`, method: 'post', data })
export const getDeptUsersByRoles = (data: { roleIds: string[], deptIds: string[] }) =>
  requestList<WflowOrgEntry>({ url: `${url}/deptUserByRoles`, method: 'post', data })

export const getTrueConditions = (data: { processDfId: string, conditionNodeId: string, multiple: boolean, context: FormRecord }) =>
  requestList<string>({ url: `${url}/conditions/resolve`, method: 'post', data })

export const listSubProcesses = () =>
  requestList<{ items?: { procCode: string, procName: string }[] }>({ url: '/wflow/model/sub/group/list', quiet: true })
