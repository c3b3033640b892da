import { request } from './request'

/** An entry of the home. */
export interface HomeModule {
  moduleName: string
  /** How it opens: see `MenuJump`. */
  jumpType: number | string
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
  /** "0" recommended services, "1" community cards, "2" mall goods, "3" card coupons. */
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

export const queryHomePageConfig = (communityId: string | number) =>
  request<HomePageConfig | undefined>({ url: '/app/homePageConfig/queryConfig', params: { communityId } })
