/*
 * Describes what the home page shows and gets its configuration for a community.
 * `queryHomePageConfig` returns the server's reply, whose data may be missing or incomplete;
 * `completeHomePageConfig` turns such data into a full configuration that pages can read without
 * checks. `homePageDefaultConfig` supplies the fallback theme and tabs, and is a complete
 * configuration by itself.
 */
import { miniPrograms } from '@/envConfig'
import { getImageUrl } from '@/utils/pictures'
import { asList, asRecord } from '@/utils/shapes'
import { request } from './request'

/** What an entry opens. A page of the app also opens for every type that isn't in this list. */
export const jumpTypes = { appPage: '1', nothing: '2', miniProgram: '3', outsidePage: '4', action: '5' }

/** The tabs of the home page. `community` has activities and groups, and `cards` has prepaid cards. */
export const homeTabs = { services: '0', community: '1', mall: '2', cards: '3' }

export interface HomeModule {
  moduleName: string
  /** One of `jumpTypes`. */
  jumpType: string
  /**
   * Its meaning depends on `jumpType`: a page's path for "1", a path inside the other mini program
   * for "3", and for "5" the name of an action, such as "scan".
   */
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
  /** One of `homeTabs`. */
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

/**
 * The first configured mini program. It is undefined if the list is empty, hence the `?.` in the
 * entry below.
 */
const [government] = miniPrograms

/**
 * `completeHomePageConfig` hands out the theme in here itself, not a copy, so whoever changes it
 * there changes the default as well.
 */
export const homePageDefaultConfig: HomePageConfig = {
  bizAppHomePageThemeVo: {
    isSystem: 'Y',
    themeColor: '#FAF7DE',
    fontColor: '#333333',
    themeImageUrl: getImageUrl('home/theme.png'),
  },
  moduleMenuList: [
    {
      moduleName: '扫一扫', jumpType: jumpTypes.action, fontColor: '#333333', routeAddress: 'scan',
      moduleIconUrl: getImageUrl('home/scan.png'),
    },
    {
      moduleName: '物业', jumpType: jumpTypes.appPage, fontColor: '#333333', routeAddress: '/pagesSub/home/property',
      moduleIconUrl: getImageUrl('home/property.png'),
    },
    {
      moduleName: '积分', jumpType: jumpTypes.appPage, fontColor: '#333333', routeAddress: '/pagesneighborhood/points/index',
      moduleIconUrl: getImageUrl('home/points.png'),
    },
  ],
  commonModuleList: [
    { moduleName: '一键呼叫', jumpType: jumpTypes.action, routeAddress: 'call', moduleIconUrl: getImageUrl('home/call.png') },
    // Without `enabled`, a tap on this entry would open a list of services.
    {
      moduleName: '随手拍', jumpType: jumpTypes.appPage, enabled: 'Y', routeAddress: '/pagesProperty/snap/snapReport',
      moduleIconUrl: getImageUrl('home/snap.png'),
    },
    {
      moduleName: '政务服务', jumpType: jumpTypes.miniProgram, appId: government?.appid, originalId: government?.id,
      routeAddress: government?.path, moduleIconUrl: getImageUrl('home/government.png'),
    },
  ],
  secondModuleList: [
    { moduleName: '服务优享', moduleCode: homeTabs.services },
    { moduleName: '社区资讯', moduleCode: homeTabs.community },
  ],
  canteenList: [],
  bannerList: [],
}

/**
 * The theme is taken as a whole or not at all: one with a colour but an empty `themeImageUrl` is
 * replaced entirely, so the given colours never mix with the default picture. The default tabs
 * step in only if `secondModuleList` is null or missing; an empty list stays empty. The other
 * lists get no default entries.
 */
export function completeHomePageConfig(given: unknown): HomePageConfig {
  const config = asRecord<HomePageConfig>(given)
  const theme = config.bizAppHomePageThemeVo
  // The spread comes first, so the completed fields replace the given ones, while fields unknown
  // to the type are kept.
  return {
    ...config,
    bizAppHomePageThemeVo: theme?.themeImageUrl ? theme : homePageDefaultConfig.bizAppHomePageThemeVo,
    moduleMenuList: asList(config.moduleMenuList),
    commonModuleList: asList(config.commonModuleList),
    secondModuleList: asList(config.secondModuleList ?? homePageDefaultConfig.secondModuleList),
    canteenList: asList(config.canteenList),
    bannerList: asList(config.bannerList),
  }
}

/**
 * Returns the whole reply, not just its data, so the caller must take `data` out before completing
 * it.
 */
export const queryHomePageConfig = (communityId: string) =>
  request<Partial<HomePageConfig> | undefined>({ url: '/app/homePageConfig/queryConfig', params: { communityId }, isReadOnly: true })
