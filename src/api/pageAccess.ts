import { request } from './request'

/** Lists of pages for which users need to sign in, have a house or choose a community. The routes in them begin with a slash. */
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
