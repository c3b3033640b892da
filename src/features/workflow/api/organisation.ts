/*
 * Looks up people and departments and manages the user's agent. The lookups take ids or a name and
 * return what the request helpers give them. The three agent functions share one address and
 * differ in the HTTP method.
 */
import { path, request, requestData, requestList, requestRecord } from '@/api/request'

export interface WflowOrgEntry {
  id: string
  name: string
  avatar?: string
  /** "dept" or "user". The server may send other types, too. */
  type?: string
  isLeader?: boolean
}

export interface WflowUserDetail {
  username: string
  avatar?: string
  roles?: string[]
  depts?: string[]
  entryDate?: string
  /**
   * The type varies, so code that reads this must handle a boolean, a text and a number.
   */
  sex?: boolean | string | number
  phone?: string
}

/** "org" means people and departments. */
export type OrgKind = 'user' | 'dept' | 'org' | 'role'

export const topDept = '0'

export const getOrgTree = (params: { deptId: string, type: OrgKind }) => requestList<WflowOrgEntry>({ url: '/oa/org/tree', params })
export const searchOrgUsers = (params: { userName: string }) =>
  requestList<WflowOrgEntry>({ url: '/oa/org/tree/user/search', params })
/**
 * `path` is a tag, so it receives the id apart from the fixed text and can treat it differently.
 */
export const getOrgUserDetail = (userId: string) => requestRecord<WflowUserDetail>({ url: path`/oa/org/user/${userId}/detail` })

export const getUserDepts = (userId: string) =>
  requestList<Pick<WflowOrgEntry, 'id' | 'name'>>({ url: path`/oa/org/user/${userId}/dept` })

/** Lets a colleague decide in place of the user for a while. */
export interface WflowAgentSetting {
  timeRange?: string[]
  user?: WflowOrgEntry | null
}

const agentUrl = '/oa/org/user/agent'
export const getAgent = () => requestData<WflowAgentSetting>({ url: agentUrl })
/**
 * Errors show no toast here, unlike in `removeAgent`, so the caller has to report a failure.
 */
export const setAgent = (data: WflowAgentSetting) => request({ url: agentUrl, method: 'put', data, showErrorToast: false })
export const removeAgent = () => request({ url: agentUrl, method: 'delete' })
