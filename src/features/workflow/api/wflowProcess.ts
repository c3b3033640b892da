/** The design of processes: their steps, and how the people in them are found. */
import type { WflowOrgEntry } from './organisation'
import { requestData, requestList } from '@/api/request'
import type { FormRecord } from './wflowForm'

interface Named { id: string, name: string }

/** Says how the people for a step are found. Each `assignedType` uses only some of the settings. */
export interface AssigneeSettings {
  assignedType?: string
  assignedUser?: WflowOrgEntry[]
  assignedDept?: WflowOrgEntry[]
  deptProp?: { type?: string, roles?: Named[] }
  selfSelect?: { multiple?: boolean }
  leaderTop?: { endCondition?: string, endLevel?: number, skipEmpty?: boolean }
  leader?: { level?: number, skipEmpty?: boolean }
  role?: Named[]
  /** The id of the field that names the people. */
  formUser?: string
  /** The id of the field that names the departments. */
  formDept?: string
}

/** A step of a process. `children` holds the next step, not a list. */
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
    /** Who starts the sub-process: the starter of the main process ("ROOT"), a person from a field ("FORM"), or a fixed person. */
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
/** Lists the user's leaders from the department `deptId` upwards. `maxLevel` limits the number of levels, unless it is 0. */
export const getUserLeaders = (params: { maxLevel?: number, deptId: string, skipEmpty?: boolean }) =>
  requestList<WflowOrgEntry>({ url: `${url}/leader/to/level`, params })
export const getUsersByRoles = (data: string[]) => requestList<WflowOrgEntry>({ url: `${url}/userByRoles`, method: 'post', data })
export const getLeaderByDepts = (data: string[]) => requestList<WflowOrgEntry>({ url: `${url}/deptLeader`, method: 'post', data })
export const getDeptUsersByRoles = (data: { roleIds: string[], deptIds: string[] }) =>
  requestList<WflowOrgEntry>({ url: `${url}/deptUserByRoles`, method: 'post', data })

/** Returns the ids of the branches whose conditions are true. */
export const getTrueConditions = (data: { processDfId: string, conditionNodeId: string, multiple: boolean, context: FormRecord }) =>
  requestList<string>({ url: `${url}/conditions/resolve`, method: 'post', data })

export const listSubProcesses = () =>
  requestList<{ items?: { procCode: string, procName: string }[] }>({ url: '/wflow/model/sub/group/list', quiet: true })
