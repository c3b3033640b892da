/** Who works where: departments, their people and their leaders. */
import { path, request, requestData, requestList, requestRecord } from '@/api/request'

/** Somebody or a department, as a level of the organisation lists it and as a form keeps a choice. */
export interface WflowOrgEntry {
  id: string
  name: string
  avatar?: string
  /** "dept" or "user"; the service may send others. */
  type?: string
  /** Leads the department that is listed. */
  isLeader?: boolean
}

export interface WflowUserDetail {
  username: string
  avatar?: string
  /** The names of both. */
  roles?: string[]
  depts?: string[]
  entryDate?: string
  sex?: boolean | string | number
  phone?: string
}

/** What of a level can be chosen: people, departments, or both. */
export type OrgKind = 'user' | 'dept' | 'org' | 'role'

/** The top of the organisation. */
export const topDept = '0'

export const getOrgTree = (params: { deptId: string, type: OrgKind }) => requestList<WflowOrgEntry>({ url: '/oa/org/tree', params })
export const searchOrgUsers = (params: { userName: string }) =>
  requestList<WflowOrgEntry>({ url: '/oa/org/tree/user/search', params })
export const getOrgUserDetail = (userId: string) => requestRecord<WflowUserDetail>({ url: path`/oa/org/user/${userId}/detail` })

/** The departments that somebody belongs to. */
export const getUserDepts = (userId: string) =>
  requestList<Pick<WflowOrgEntry, 'id' | 'name'>>({ url: path`/oa/org/user/${userId}/dept` })

/** Somebody who decides for the user meanwhile. */
export interface WflowAgentSetting {
  /** Its start and its end. */
  timeRange?: string[]
  user?: WflowOrgEntry | null
}

const agentUrl = '/oa/org/user/agent'
export const getAgent = () => requestData<WflowAgentSetting>({ url: agentUrl })
export const setAgent = (data: WflowAgentSetting) => request({ url: agentUrl, method: 'put', data, showErrorToast: false })
export const removeAgent = () => request({ url: agentUrl, method: 'delete' })
