/*
 * Builds the configuration of the home page: menus, banners and modules, chosen by community.
 * Small builders turn short argument lists into complete module records, and the single route lays
 * the settings of the community over a common default.
 */
import type { HomeModule, HomePageConfig } from '../../../src/api/homePage.ts'
import { bannerOf, iconOf } from '../../ground/pictures.ts'
import type { Sandbox } from '../../http.ts'

/**
 * `more` is spread last, so it can add fields such as `appId` and also replace the defaults, for
 * instance `enabled`.
 */
const entry = (moduleName: string, icon: string, jumpType: string, routeAddress: string, more: Partial<HomeModule> = {}): HomeModule =>
  ({ moduleName, jumpType, routeAddress, moduleIconUrl: iconOf(icon), enabled: 'Y', ...more })

/**
 * The title is used twice, as the module's name and as text handed to `bannerOf` for the picture.
 */
const banner = (title: string, text: string, icon: string, jumpType: string, routeAddress: string, height?: number): HomeModule =>
  ({ moduleName: title, jumpType, routeAddress, enabled: 'Y', moduleIconUrl: bannerOf(icon, title, text, height) })

const services = { moduleName: '服务优享', moduleCode: '0' }
const news = { moduleName: '社区资讯', moduleCode: '1' }
const mall = { moduleName: '臻选商城', moduleCode: '2' }
const cards = { moduleName: '优惠卡券', moduleCode: '3' }

const theme = { isSystem: 'Y', themeColor: '#FAF7DE', fontColor: '#333333', themeImageUrl: '' }

/**
 * Keyed by community id. Each entry holds only the parts that differ from the defaults in the
 * route.
 */
const homes: Record<string, Partial<HomePageConfig>> = {
  101: {
    bannerList: [
      banner('年末焕新大扫除', '三小时深度保洁 8 折起', 'broom', '1', '/pages/home/service'),
      banner('空调清洗季', '预约满两台立减 30 元', 'snowflake', '1', '/pages/home/service'),
      banner('邻里好物节', '商城满 99 元包邮', 'shopping-bag', '4', 'sandbox:/outside/festival'),
    ],
    canteenList: [banner('幸福食堂', '今日菜单：番茄牛腩、清炒时蔬', 'cooking-pot', '1', '/pagesSub/healthdiet/healthdiet', 150)],
    secondModuleList: [services, news, mall, cards],
  },
  102: {
    bannerList: [banner('欢迎来到金桂花园', '桂香里的好邻居', 'flower', '2', '')],
    secondModuleList: [services, mall, news],
  },
}

export function homePage({ get }: Sandbox) {
  // The spread must stay last, because it replaces whole lists and merges nothing. Community 101
  // gets its four second modules instead of the default two, while 102 names no `canteenList` and
  // keeps the empty one. An unknown or absent id spreads undefined, which adds nothing, so the
  // defaults remain.
  get('/app/homePageConfig/queryConfig', ({ query }): HomePageConfig => ({
    bizAppHomePageThemeVo: theme,
    moduleMenuList: [
      entry('扫一扫', 'scan', '5', 'scan'),
      entry('个人码', 'qr-code', '5', 'personalQRCode'),
      entry('物业', 'buildings', '1', '/pagesSub/home/property'),
      entry('商城', 'shopping-cart-simple', '4', '/mall'),
    ],
    commonModuleList: [
      entry('一键呼叫', 'phone-call', '5', 'call'),
      entry('随手拍', 'camera', '1', '/pagesProperty/snap/snapReport'),
      entry('健康膳食', 'bowl-food', '1', '/pagesSub/healthdiet/healthdiet'),
      entry('政务服务', 'bank', '3', 'pages/index/index', { appId: 'wx0000sandbox', originalId: 'gh_sandbox' }),
      entry('智能助手', 'robot', '1', '/pagesSub/aiCorvi/aiCorvi'),
    ],
    bannerList: [],
    canteenList: [],
    secondModuleList: [services, news],
    ...homes[query.communityId],
  }))
}
