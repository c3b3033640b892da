import type { Pages } from '@/platform/pages'

export const home = {
  'pages/home/home': { screen: 'HomePage', title: '首页', ownBar: true, pullDown: true },
  'pages/home/service': { screen: 'AllServices', title: '全部服务', ownBar: true, fixed: true },
  'pagesSub/home/search': { screen: 'ServiceSearch', title: '搜索', ownBar: true },
  'pagesSub/home/outLinePage/outLinePage': { screen: 'OutsideLink', title: '外链页面', ownBar: true },
  'pagesSub/home/appointment': { screen: 'ExhibitionVisit', title: '展会预约' },
  'pagesSub/home/property': { screen: 'PropertyServices', title: '物业服务' },
  'pagesSub/home/service-edit-level2': { screen: 'MenuEditor', title: '菜单编辑' },
} satisfies Pages
