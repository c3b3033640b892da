import { request } from './request'

/** Which pages are open to whom. Lists hold routes with their leading slash. */
export interface NavigationConfig {
  loginWhiteList: string[]
  needBindHouse: string[]
  currentCommunityNeedBind: string[]
  chooseCommunityAccess: string[]
  version: number | string
  enabledCount: number
}

export const getNavigationConfig = () =>
  request<Partial<NavigationConfig> | undefined>({ url: '/app/navigation/config', headers: { isToken: false }, quiet: true })
