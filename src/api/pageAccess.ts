import { request } from './request'

/** All routes begin with a slash. */
export interface NavigationConfig {
  loginWhiteList: string[]
  /** For these pages, the current house of the user has to be approved. */
  needBindHouse: string[]
  currentCommunityNeedBind: string[]
  chooseCommunityAccess: string[]
  version: number | string
  enabledCount: number
}

export const getNavigationConfig = () =>
  request<Partial<NavigationConfig> | undefined>({ url: '/app/navigation/config', headers: { isToken: false }, quiet: true })
