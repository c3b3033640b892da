/*
 * Lists the home feature's pages by path, with the screen, title and layout options of each. The
 * paths have no leading "/", unlike the addresses passed to `push`.
 */
import type { FeatureRoutes } from '@/platform/pages'

/**
 * `satisfies` checks the entries against `FeatureRoutes` but keeps their exact keys in the type.
 */
export const home = {
  'pages/home/home': { screen: 'HomePage', title: '首页', customNavBar: true, pullDown: true },
  'pages/home/service': { screen: 'AllServices', title: '全部服务', customNavBar: true, noScroll: true },
  'pagesSub/home/search': { screen: 'ServiceSearch', title: '搜索', customNavBar: true },
  'pagesSub/home/outLinePage/outLinePage': { screen: 'OutsideLink', title: '外链页面', customNavBar: true },
  'pagesSub/home/appointment': { screen: 'ExhibitionVisit', title: '展会预约' },
  'pagesSub/home/property': { screen: 'PropertyServices', title: '物业服务' },
  'pagesSub/home/service-edit-level2': { screen: 'MenuEditor', title: '菜单编辑' },
} satisfies FeatureRoutes
