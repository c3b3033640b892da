import { request } from './request'

/** All routes begin with a slash. */
export interface NavigationConfig {
  loginWhiteList: string[]
  /** For these pages, the current house of the user has to be approved. */
  needBindHouse: string[]
  /** For these pages, the user also needs an approved house in the current community. */
  currentCommunityNeedBind: string[]
  chooseCommunityAccess: string[]
  /** If this or `enabledCount` differs from the stored lists, the lists have changed. */
  version: number | string
  enabledCount: number
}

export const getNavigationConfig = () =>
  request<Partial<NavigationConfig> | undefined>({ url: '/app/navigation/config', headers: { isToken: false }, quiet: true })
