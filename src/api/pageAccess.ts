import { request } from './request'

/** The lists that decide which pages are open to whom. Their routes begin with a slash. */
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
