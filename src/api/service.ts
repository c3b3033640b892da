import { requestData } from '@/utils/request'

/** An entry of the service catalogue. */
export interface ServiceMenu {
  id: string
  /** "0" at the top level. */
  parentId: string
  menuName: string
  menuRoute: string
  menuType: string
  iconUrl: string
  enabled: string
  appId?: string
  originalId?: string
  badgeType?: string
  /** Comes from the home configuration, not from the user. */
  default?: boolean
}

export const queryServiceMenuList = (params?: { communityId?: string | number }) =>
  requestData<ServiceMenu[]>({ url: '/app/service/queryServiceMenuList', params })

/** The menu of the me tab. */
export const getMyAppMenuList = () => requestData<ServiceMenu[]>({ url: '/myAppMenuList' })
