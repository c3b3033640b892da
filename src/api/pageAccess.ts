import { request } from './request'

/** All routes begin with a slash. */
export interface NavigationConfig {
  /** These pages open without signing in. */
  loginWhiteList: string[]
  /** These pages need an approved house. */
  needBindHouse: string[]
  /** These pages need an approved house in the community that the user has chosen. */
  currentCommunityNeedBind: string[]
  /** These pages only need a chosen community. */
  chooseCommunityAccess: string[]
  version: number | string
  enabledCount: number
}

export const getNavigationConfig = () =>
  request<Partial<NavigationConfig> | undefined>({ url: '/app/navigation/config', headers: { isToken: false }, quiet: true })
