/** Processes before they run: their steps, and who stands in them. */
import type { WflowOrgEntry } from './organisation'
import { requestData, requestList } from '@/api/request'
import type { FormRecord } from './wflowForm'

interface Named { id: string, name: string }

/** Who decides in a step, by `assignedType`. */
export interface AssigneeSettings {
  assignedType?: string
  assignedUser?: WflowOrgEntry[]
  assignedDept?: WflowOrgEntry[]
  deptProp?: { type?: string, roles?: Named[] }
  selfSelect?: { multiple?: boolean }
  leaderTop?: { endCondition?: string, endLevel?: number, skipEmpty?: boolean }
  leader?: { level?: number, skipEmpty?: boolean }
  role?: Named[]
  /** Ids of fields. */
  formUser?: string
  formDept?: string
}

/** A step of a process and, as its `children`, the one that follows. */
export interface WflowProcessNode {
  id: string
  /**
   * "ROOT", "APPROVAL", "TASK", "CC", "SUBPROC"; "CONDITIONS", "INCLUSIVES" and "CONCURRENTS" branch; "EMPTY" and the heads
   * of branches do nothing by themselves.
   */
  type: string
  name?: string
  props?: AssigneeSettings & {
    /** The starter may add people to a copy. */
    shouldAdd?: boolean
    /** Who starts a process inside this one: its own starter, who stands in a field, or somebody fixed. */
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
/** Up to the top with the level 0. */
export const getUserLeaders = (params: { maxLevel?: number, deptId: string, skipEmpty?: boolean }) =>
  requestList<WflowOrgEntry>({ url: `${url}/leader/to/level`, params })
export const getUsersByRoles = (data: string[]) => requestList<WflowOrgEntry>({ url: `${url}/userByRoles`, method: 'post', data })
export const getLeaderByDepts = (data: string[]) => requestList<WflowOrgEntry>({ url: `${url}/deptLeader`, method: 'post', data })
export const getDeptUsersByRoles = (data: { roleIds: string[], deptIds: string[] }) =>
  requestList<WflowOrgEntry>({ url: `${url}/deptUserByRoles`, method: 'post', data })

/** The ids of the branches whose conditions hold. */
export const getTrueConditions = (data: { processDfId: string, conditionNodeId: string, multiple: boolean, context: FormRecord }) =>
  requestList<string>({ url: `${url}/conditions/resolve`, method: 'post', data })

export const listSubProcesses = () =>
  requestList<{ items?: { procCode: string, procName: string }[] }>({ url: '/wflow/model/sub/group/list', quiet: true })
