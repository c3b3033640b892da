import type { HomePageConfig } from '@/api/homePage'
import { envConfig, miniPrograms } from '@/envConfig'
import { getImageUrl } from './pictures'
import { rentalBorrowType, rentalStatus } from './rentalStates'

const [government] = miniPrograms

const homePageDefaultConfig: HomePageConfig = {
  bizAppHomePageThemeVo: {
    isSystem: 'Y',
    themeColor: '#FAF7DE',
    fontColor: '#333333',
    themeImageUrl: getImageUrl('home/theme.png'),
  },
  moduleMenuList: [
    { moduleName: '扫一扫', jumpType: '5', fontColor: '#333333', routeAddress: 'scan', moduleIconUrl: getImageUrl('home/scan.png') },
    {
      moduleName: '物业', jumpType: '1', fontColor: '#333333', routeAddress: '/pagesSub/home/property',
      moduleIconUrl: getImageUrl('home/property.png'),
    },
    {
      moduleName: '积分', jumpType: '1', fontColor: '#333333', routeAddress: '/pagesneighborhood/points/index',
      moduleIconUrl: getImageUrl('home/points.png'),
    },
  ],
  commonModuleList: [
    { moduleName: '一键呼叫', jumpType: '5', routeAddress: 'call', moduleIconUrl: getImageUrl('home/call.png') },
    // Without `enabled`, a tap on this entry would open a list of services.
    {
      moduleName: '随手拍', jumpType: '1', enabled: 'Y', routeAddress: '/pagesProperty/snap/snapReport',
      moduleIconUrl: getImageUrl('home/snap.png'),
    },
    {
      moduleName: '政务服务', jumpType: '3', appId: government?.appid, originalId: government?.id, routeAddress: government?.path,
      moduleIconUrl: getImageUrl('home/government.png'),
    },
  ],
  secondModuleList: [
    { moduleName: '服务优享', moduleCode: '0' },
    { moduleName: '社区资讯', moduleCode: '1' },
  ],
  canteenList: [],
  bannerList: [],
}

export const appConstants = {
  storage: {
    userInfo: 'userInfo',
    commonlyUsedList: 'commonlyUsedList',
    currentCommunity: 'currentCommunity',
    currentHouse: 'currentHouse',
    neighborhood: 'neighborhood',
  },
  isOldMode: 'isOldMode',
  searchHistoryList: 'searchHistoryList',
  rentalStatus,
  rentalBorrowType,
  yesNo: { YES: '1', NO: '0' },
  /** The coordinates are in GCJ-02, the system of Chinese maps. */
  defaultPosition: { ...envConfig.addressDefaultCentre, address: envConfig.DEFAULT_REGION.split('-').at(-1)! },
  homePageDefaultConfig,
} as const
