import { appConstants } from '@/utils/appConstants'
import { asList, asRecord } from '@/utils/shapes'
import { request } from './request'

export interface HomeModule {
  moduleName: string
  /** The kind of page or action that the entry opens, see `MenuJump`. */
  jumpType: string
  routeAddress: string
  moduleIconUrl: string
  fontColor?: string
  enabled?: string
  id?: string
  appId?: string
  originalId?: string
}

export interface HomeTab {
  moduleName: string
  /** "0" recommended services, "1" activities and groups of the community, "2" goods of the mall, "3" prepaid cards. */
  moduleCode: string
}

export interface HomePageConfig {
  bizAppHomePageThemeVo: { isSystem: string, themeColor: string, fontColor: string, themeImageUrl: string }
  moduleMenuList: HomeModule[]
  commonModuleList: HomeModule[]
  secondModuleList: HomeTab[]
  canteenList: HomeModule[]
  bannerList: HomeModule[]
}

const builtIn = appConstants.homePageDefaultConfig

export function completeHomePageConfig(given: unknown): HomePageConfig {
  const config = asRecord<HomePageConfig>(given)
  const theme = config.bizAppHomePageThemeVo
  return {
    ...config,
    bizAppHomePageThemeVo: theme?.themeImageUrl ? theme : builtIn.bizAppHomePageThemeVo,
    moduleMenuList: asList(config.moduleMenuList),
    commonModuleList: asList(config.commonModuleList),
    secondModuleList: asList(config.secondModuleList ?? builtIn.secondModuleList),
    canteenList: asList(config.canteenList),
    bannerList: asList(config.bannerList),
  }
}

export const queryHomePageConfig = (communityId: string) =>
  request<Partial<HomePageConfig> | undefined>({ url: '/app/homePageConfig/queryConfig', params: { communityId }, isReadOnly: true })
