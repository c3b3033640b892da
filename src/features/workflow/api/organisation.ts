/** The organisation: its departments, their people and their leaders. */
import { path, request, requestData, requestList, requestRecord } from '@/api/request'

/** A person or a department, as the organisation lists it and as a form stores it. */
export interface WflowOrgEntry {
  id: string
  name: string
  avatar?: string
  /** "dept" or "user". The server may send other types, too. */
  type?: string
  /** True if this person leads the department whose people are listed. */
  isLeader?: boolean
}

export interface WflowUserDetail {
  username: string
  avatar?: string
  /** The names of the roles. */
  roles?: string[]
  /** The names of the departments. */
  depts?: string[]
  entryDate?: string
  sex?: boolean | string | number
  phone?: string
}

/** The kind of entries that the user can choose: people, departments, both ("org"), or roles. */
export type OrgKind = 'user' | 'dept' | 'org' | 'role'

/** The id of the top level of the organisation. */
export const topDept = '0'

export const getOrgTree = (params: { deptId: string, type: OrgKind }) => requestList<WflowOrgEntry>({ url: '/oa/org/tree', params })
export const searchOrgUsers = (params: { userName: string }) =>
  requestList<WflowOrgEntry>({ url: '/oa/org/tree/user/search', params })
export const getOrgUserDetail = (userId: string) => requestRecord<WflowUserDetail>({ url: path`/oa/org/user/${userId}/detail` })

/** Lists the departments to which a person belongs. */
export const getUserDepts = (userId: string) =>
  requestList<Pick<WflowOrgEntry, 'id' | 'name'>>({ url: path`/oa/org/user/${userId}/dept` })

/** The setting that lets a colleague decide in place of the user for a while. */
export interface WflowAgentSetting {
  /** The start and the end of the time in which the colleague decides. */
  timeRange?: string[]
  user?: WflowOrgEntry | null
}

const agentUrl = '/oa/org/user/agent'
export const getAgent = () => requestData<WflowAgentSetting>({ url: agentUrl })
export const setAgent = (data: WflowAgentSetting) => request({ url: agentUrl, method: 'put', data, showErrorToast: false })
export const removeAgent = () => request({ url: agentUrl, method: 'delete' })
